import { Injector, Service, computed, inject, signal } from '@angular/core';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { Commands } from '@client/core/facade/commands';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { LoggerService } from '@client/core/logging/logger.service';
import { ErrorUtils } from '@client/core/utils/error-utils';
import { importAgain } from '@client/core/utils/async/import-again';
import { RingingCall, WindowCalls } from '@client/chat/store/calls/chat-calls';

import { WayBack } from './invite/way-back';
import type { CallFacade } from './state/call.facade';

const notJoined = () => "We couldn't join the call. It may have ended.";

export const loadCallFacade = () =>
  importAgain(() => import('./state/call.facade')).then((m) => m.CallFacade);
export const loadRinger = () =>
  importAgain(() => import('./ringer/call-ringer.component')).then((m) => m.CallRingerComponent);

/**
 * The call of this window, for the rest of the client. The code of calls is loaded when the first one starts or rings.
 */
@Service()
export class CurrentCall implements WindowCalls {
  private readonly injector = inject(Injector);
  private readonly commands = new Commands();
  private readonly logger = inject(LoggerService);

  private readonly loaded = signal<CallFacade | undefined>(undefined);
  /** The store of the call; nothing as long as there hasn't been a call in this window. */
  readonly facade = this.loaded.asReadonly();
  /** Whether there is a call, also while it is being started or joined. */
  readonly isThere = computed(() => Boolean(this.facade()?.call() ?? this.facade()?.isJoiningCall()));
  /** Whether the call shows in this window, and not in one of its own. */
  readonly isDocked = computed(() => this.isThere() && !this.facade()?.isPoppedOut());
  readonly callId = computed(() => this.facade()?.call()?.id);
  readonly callChannelId = computed(() => this.facade()?.callChannelId());
  readonly callRoomId = computed(() => this.facade()?.callRoomId());

  readonly load = async (): Promise<CallFacade> => {
    const facade = this.injector.get(await loadCallFacade());
    this.loaded.set(facade);
    return facade;
  };

  /** `skipRingtone` is for people who call only themselves: nobody will answer. */
  startCall(chat: ChatReference, skipRingtone: boolean): Promise<boolean> {
    return this.attempt(
      (calls) => calls.startCall(chat, skipRingtone),
      (error) => {
        const { cause } = error as Error;
        return isHttpErrorResponse(cause) && cause.status === 403
          ? ErrorUtils.extractErrorMessage(cause.error)
          : "We couldn't start the call. Please try again.";
      },
    );
  }

  joinCall(chat: ChatReference, callId: string): Promise<boolean> {
    return this.attempt((calls) => calls.joinCall(chat, { callId }), notJoined);
  }

  joinInvitedCall(callId: string, invitedBy?: string): Promise<boolean> {
    return this.attempt(async (calls) => {
      await calls.joinInvitedCall(callId);
      const call = calls.call();
      if (call?.id === callId) {
        this.injector.get(WayBack).keep(call, invitedBy);
      }
    }, notJoined);
  }

  /**
   * Joins the call of a room, and leaves another call first. Rejects with a `CallRoomJoinError`, whose reason the
   * caller tells.
   */
  async joinCallRoom(roomId: string): Promise<void> {
    await (await this.load()).joinCallRoom(roomId);
  }

  decline({ callId, channelId = '', isInvite }: RingingCall): Promise<boolean> {
    return this.attempt(
      (calls) => (isInvite ? calls.declineInvitedCall(callId) : calls.declineCall(callId, channelId)),
      () => "We couldn't decline the call.",
    );
  }

  /**
   * Leaves the call. If telling the service fails, the person has left all the same, and the others see it once the
   * service has noticed.
   */
  async leaveCall(): Promise<void> {
    try {
      await this.facade()?.leaveCall();
    } catch (error) {
      this.logger.warn('[CurrentCall] The service could not be told of leaving', error);
    }
  }

  stopOutgoingRingtone(): void {
    this.facade()?.stopOutgoingRingtone();
  }

  readonly loadRinger = loadRinger;

  /** Tells whether it worked; a toast has told of a failure by then. */
  private attempt(
    act: (calls: CallFacade) => Promise<void>,
    explain: (error: unknown) => string,
  ): Promise<boolean> {
    return this.commands.works({ send: async () => act(await this.load()), explain });
  }
}
