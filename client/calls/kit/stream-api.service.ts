import { Service, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { ChatReference, isChannel } from '@client/core/api/chat/chat-paths';
import { Identity } from '@client/core/session/identity';
import { LoggerService } from '@client/core/logging/logger.service';
import { CallKind } from '@common/calls/call-relay';
import { CallType } from '@common/protocol/call-records';
import { ChatTypes } from '@common/protocol/chat-enums';

import { CallAddress, CallsApi } from '../api/calls-api';
import {
  Call,
  CallClient,
  CallConnectOptions,
  CallInput,
  CallSpeaker,
  CameraFilterError,
} from '../port/call-port';
import { CallNotices } from '../pop-out/call-notices';
import { CALL_PORT } from './call-port.token';
import { deviceHelp, screenHelp } from './device-help';

/** In a bigger call than this, people start muted. */
const MAX_UNMUTED_PARTICIPANTS = 5;

const KINDS: Record<CallType, CallKind> = { AudioCall: 'audio_call', VideoCall: 'video_call' };

export interface JoinOptions {
  /** Ids of the chosen devices; `default` or none leaves the choice to the browser. */
  readonly devices?: {
    readonly cameraDeviceId?: string;
    readonly microphoneDeviceId?: string;
    readonly speakerDeviceId?: string;
  };
  readonly noiseCancellation?: boolean;
  /**
   * Whether camera and microphone are on from the beginning. Without it the camera is off, and the microphone on in
   * small calls.
   */
  readonly media?: { readonly cameraOn: boolean; readonly microphoneOn: boolean };
  /** Called once the service has let the person in. Another call has to be left before it resolves. */
  readonly isWanted?: () => Promise<boolean>;
}

/** What lets somebody without an account into a call. */
export interface VisitorCredentials extends CallConnectOptions {
  readonly callId: string;
  readonly callType: CallType;
}

/** What somebody reacts with. The id tells two equal reactions apart. */
export interface SentReaction {
  readonly id: string;
  readonly emojiCode: string;
  readonly imageUrl?: string;
}

/**
 * The one place that connects to calls: it turns the service's answers into the call of this window, with its first
 * devices, and passes on what is done in it.
 */
@Service()
export class StreamApiService {
  private readonly api = inject(CallsApi);
  private readonly port = inject(CALL_PORT);
  private readonly identity = inject(Identity);
  private readonly logger = inject(LoggerService);
  private readonly notices = inject(CallNotices);

  private client: CallClient | undefined;
  private call: Call | undefined;
  private testClient: CallClient | undefined;
  private visitor: VisitorCredentials | undefined;
  private readonly initialized = signal(false);

  /** Whether the person is in the call, with the first devices chosen. */
  readonly isCallInitialized = this.initialized.asReadonly();

  /** Starts a call, or joins the one that somebody else has just started. */
  async startCall(
    chat: ChatReference,
    { callType = CallType.VideoCall, ...options }: JoinOptions & { readonly callType?: CallType } = {},
  ): Promise<Call | undefined> {
    const callId = await this.api.startCall(chat, callType);
    return this.joinCall(chat, { ...options, callId });
  }

  /**
   * Resolves before the call is joined, and to nothing if nobody is signed in. If joining fails then, the call's
   * connection becomes `lost`.
   */
  async joinCall(
    chat: ChatReference,
    { callId, orgId, ...options }: JoinOptions & CallAddress = {},
  ): Promise<Call | undefined> {
    const userId = this.identity.userId();
    if (!userId) {
      return undefined;
    }
    const { token, ...call } = await this.admission(chat, { callId, orgId });
    return this.connect(token, call.callId, call.callType, userId, options);
  }

  /** Joins a call that somebody in it has rung the person into. */
  async joinInvitedCall(callId: string, options: JoinOptions = {}): Promise<Call | undefined> {
    const userId = this.identity.userId();
    if (!userId) {
      return undefined;
    }
    const { token, callType } = await this.api.getCallTokenById(callId);
    return this.connect(token, callId, callType, userId, options);
  }

  async joinCallRoom(roomId: string, options: JoinOptions = {}): Promise<Call | undefined> {
    const userId = this.identity.userId();
    if (!userId) {
      return undefined;
    }
    const { token, callId, callType } = await this.api.joinCallRoom(roomId);
    return this.connect(token, callId, callType, userId, options);
  }

  /** Joins a call as a visitor, who has no session. */
  joinWithCredentials(visitor: VisitorCredentials, options: JoinOptions): Call {
    const call = this.open(visitor, visitor.callId, visitor.callType, options);
    this.visitor = visitor;
    return call;
  }

  async declineCall(callId: string, channelId: string): Promise<void> {
    const userId = this.identity.userId();
    if (userId) {
      const chat = { id: channelId, type: ChatTypes.Direct };
      const { token, callType } = await this.admission(chat, { callId });
      await this.reject(token, callId, callType, userId);
    }
  }

  async declineInvitedCall(callId: string): Promise<void> {
    const userId = this.identity.userId();
    if (userId) {
      const { token, callType } = await this.api.getCallTokenById(callId);
      await this.reject(token, callId, callType, userId);
    }
  }

  /** Switches all devices off and closes every line in any case; rejects afterwards if the service wasn't told. */
  async leaveCall(): Promise<void> {
    this.initialized.set(false);
    const { call, client } = this;
    if (!call) {
      throw new Error('No call to leave');
    }
    this.call = undefined;
    this.client = undefined;
    this.visitor = undefined;
    try {
      await call.leave();
    } finally {
      this.disconnect(client);
    }
  }

  /** Rejects if the camera can't be had; the person has been told what to do by then. */
  async toggleCamera(): Promise<void> {
    const { type, camera } = this.callTo('toggle camera');
    if (type !== 'audio_call') {
      await this.withHelp('camera', camera.toggle());
    }
  }

  /** Rejects if the microphone can't be had; the person has been told what to do by then. */
  async toggleMicrophone(): Promise<void> {
    await this.withHelp('microphone', this.callTo('toggle microphone').microphone.toggle());
  }

  /** Rejects when the person cancels the choice of a screen. */
  async toggleScreenShare(): Promise<void> {
    const { screenShare } = this.callTo('toggle screen share');
    if ((await firstValueFrom(screenShare.status$)) === 'enabled') {
      await screenShare.disable();
    } else {
      screenShare.setAudioEnabled(false);
      try {
        await screenShare.enable();
      } catch (error) {
        const help = screenHelp(error);
        if (help) {
          this.notices.showError(help);
        }
        throw error;
      }
    }
  }

  /** Rejects if the camera can't be had. The person has been told what to do by then. */
  async updateCameraSource(deviceId: string): Promise<void> {
    await this.withHelp('camera', this.callTo('update camera source').camera.select(deviceId));
  }

  async updateMicrophoneSource(deviceId: string): Promise<void> {
    await this.withHelp('microphone', this.callTo('update microphone source').microphone.select(deviceId));
  }

  updateSpeakerSource(deviceId: string): void {
    this.callTo('update speaker source').speaker.select(deviceId);
  }

  /** For trying out devices. It is never joined, and ends when the next one is made. */
  async getChannellessCall(): Promise<Call> {
    const options = this.visitor ?? (await this.ownConnection());
    this.disconnect(this.testClient);
    this.testClient = this.port.connect(options);
    return this.testClient.call('video_call', 'test-call');
  }

  async muteUser(userId: string): Promise<void> {
    await this.callTo('mute user').muteUser(userId);
  }

  async sendReaction({ id, emojiCode, imageUrl }: SentReaction): Promise<void> {
    await this.callTo('send reaction').sendReaction({
      type: 'emoji',
      emoji_code: emojiCode,
      custom: { reaction_id: id, ...(imageUrl && { image_url: imageUrl }) },
    });
  }

  async sendRaiseHand({ id, emojiCode }: SentReaction): Promise<void> {
    await this.callTo('send reaction').sendReaction({
      type: 'raise-hand',
      emoji_code: emojiCode,
      custom: { reaction_id: id },
    });
  }

  async sendLowerHand(reactionId: string): Promise<void> {
    await this.callTo('send reaction').sendReaction({
      type: 'lower-hand',
      custom: { reaction_id: reactionId },
    });
  }

  resetReaction(sessionId: string): void {
    this.callTo('reset reaction').resetReaction(sessionId);
  }

  pinParticipant(sessionId: string): void {
    this.callTo('pin participant').pin(sessionId);
  }

  removePinParticipant(sessionId: string): void {
    this.callTo('remove pin participant').unpin(sessionId);
  }

  private async ownConnection(): Promise<CallConnectOptions> {
    const id = this.identity.userId();
    if (!id) {
      throw new Error('No user logged in to get devices');
    }
    const { token } = await this.api.getStreamToken();
    return { token, user: { id } };
  }

  private callTo(purpose: string): Call {
    if (!this.call) {
      throw new Error(`No call to ${purpose}`);
    }
    return this.call;
  }

  private async admission(chat: ChatReference, address: CallAddress) {
    const entry = this.api.joinCall(chat, address);
    // Asks for the call's record at the same time, unless only the entry tells which call it is.
    const isKnown = isChannel(chat) || address.callId !== undefined;
    const callAddress = isKnown ? address : { ...address, callId: (await entry).callId };
    const [{ token, callId }, call] = await Promise.all([entry, this.api.getCall(chat, callAddress)]);
    if (!call) {
      throw new Error('No call information returned from server');
    }
    return { token, callId, callType: call.callType };
  }

  private async connect(
    token: string,
    callId: string,
    callType: CallType,
    userId: string,
    options: JoinOptions,
  ): Promise<Call | undefined> {
    if (options.isWanted && !(await options.isWanted())) {
      // The service counts the person as being in the call already.
      await this.reject(token, callId, callType, userId);
      return undefined;
    }
    return this.open({ token, user: { id: userId } }, callId, callType, options);
  }

  private open(
    connection: CallConnectOptions,
    callId: string,
    callType: CallType,
    options: JoinOptions,
  ): Call {
    this.initialized.set(false);
    this.disconnect(this.client);
    this.visitor = undefined;
    this.client = this.port.connect(connection);
    const call = this.client.call(KINDS[callType], callId);
    this.call = call;
    // Joins a moment later, so that the caller can follow the call first and misses nothing.
    setTimeout(() => void this.enter(call, options));
    return call;
  }

  private async enter(call: Call, options: JoinOptions): Promise<void> {
    if (this.call !== call) {
      return;
    }
    const { noiseCancellation = true } = options;
    call.camera.setDefaultConstraints({
      width: { ideal: 1280, max: 1280 },
      height: { ideal: 720, max: 720 },
      frameRate: { ideal: 24, max: 24 },
    });
    call.microphone.setDefaultConstraints({ noiseSuppression: noiseCancellation });
    call.screenShare.setDefaultConstraints({
      width: { max: 1920 },
      height: { max: 1080 },
      frameRate: { ideal: 15, max: 20 },
    });
    try {
      await call.join();
    } catch (error) {
      this.logger.error('[StreamApiService] Failed to join the call', error);
      return;
    }
    await this.chooseFirstDevices(call, options).catch((error: unknown) =>
      this.logger.error('[StreamApiService] Error setting initial devices', error),
    );
    if (this.call === call) {
      this.initialized.set(true);
    }
  }

  private async chooseFirstDevices(
    call: Call,
    { devices: { cameraDeviceId, microphoneDeviceId, speakerDeviceId } = {}, media }: JoinOptions,
  ): Promise<void> {
    const select = async (device: CallInput | CallSpeaker, id: string | undefined) => {
      // Leaves a device alone that has been found under a new id by now.
      if (id && id !== 'default' && !(await firstValueFrom(device.selectedDevice$))) {
        await device.select(id);
      }
    };
    if (call.type !== 'audio_call') {
      await select(call.camera, cameraDeviceId);
    }
    await select(call.microphone, microphoneDeviceId);
    await select(call.speaker, speakerDeviceId);
    const participants = await firstValueFrom(call.state.participants$);
    if (this.call !== call) {
      return;
    }
    const isHeard = media?.microphoneOn ?? participants.length <= MAX_UNMUTED_PARTICIPANTS;
    const isSeen = media?.cameraOn && call.type !== 'audio_call';
    await Promise.all([
      isHeard && this.withHelp('microphone', call.microphone.enable()),
      isSeen && this.withHelp('camera', call.camera.enable()),
    ]);
  }

  private async withHelp(device: 'camera' | 'microphone', work: Promise<void>): Promise<void> {
    try {
      await work;
    } catch (error) {
      if (!(error instanceof CameraFilterError)) {
        this.notices.showError(deviceHelp(device, error));
      }
      throw error;
    }
  }

  private async reject(token: string, callId: string, callType: CallType, userId: string): Promise<void> {
    const client = this.port.connect({ token, user: { id: userId } });
    try {
      await client.call(KINDS[callType], callId).reject();
    } finally {
      this.disconnect(client);
    }
  }

  private disconnect(client: CallClient | undefined): void {
    client
      ?.disconnect()
      .catch((error: unknown) =>
        this.logger.warn('[StreamApiService] Error disconnecting from the call service', error),
      );
  }
}
