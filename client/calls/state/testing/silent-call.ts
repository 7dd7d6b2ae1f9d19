/*
 * Plays a call for tests without any network or media. The test moves people in and out with come,
 * go and leaveWindow, which change the list first and then tell the handler registered through on,
 * so a handler that reads the state finds the change already made. The subjects behind state are
 * public, so a test can also push a speaker or a connection state directly. Devices keep their
 * status and choice in memory, and the spies record what the code under test asks of the call.
 */
import { BehaviorSubject, defer, of } from 'rxjs';

import { CallReaction } from '@common/calls/call-relay';

import {
  Call,
  CallConnectionState,
  CallDeviceStatus,
  CallEvent,
  CallEventType,
  CallParticipant,
  CameraFilter,
} from '../../port/call-port';
import { fakeParticipant } from '../../testing/fake-call';

/** Somebody who sends nothing; Ann is the person whose window it is. */
export const participant = (userId: string, changes: Partial<CallParticipant> = {}): CallParticipant =>
  fakeParticipant(userId, { isLocalParticipant: userId === 'ann', publishedTracks: [], ...changes });

class FakeDevice {
  readonly devices$ = new BehaviorSubject<readonly Pick<MediaDeviceInfo, 'deviceId' | 'label'>[]>([]);
  /** The device that the call uses; nothing as long as none was chosen. */
  selected: string | undefined;
  /**
   * Reads the choice anew for each subscriber, so one who comes after select gets the new id. A
   * subscription yields one value and completes; it doesn't hear of later choices.
   */
  readonly selectedDevice$ = defer(() => of(this.selected ?? ''));
  readonly select = async (id: string) => void (this.selected = id);
}

class FakeInput extends FakeDevice {
  readonly status$ = new BehaviorSubject<CallDeviceStatus>('disabled');
  readonly mediaStream$ = new BehaviorSubject<object | undefined>({});
  readonly enable = async () => this.status$.next('enabled');
  readonly disable = async () => this.status$.next('disabled');
  readonly toggle = () => (this.status$.value === 'enabled' ? this.disable() : this.enable());
  readonly setDefaultConstraints = () => undefined;
  readonly setAudioEnabled = () => undefined;
  readonly setFilter = vi.fn(async (_: CameraFilter | undefined) => undefined);
}

/** A call of Ann's without media, in which the test decides what happens. */
export class SilentCall {
  readonly people = new BehaviorSubject<readonly CallParticipant[]>([]);
  readonly dominantSpeaker = new BehaviorSubject<CallParticipant | undefined>(undefined);
  readonly connection = new BehaviorSubject<CallConnectionState>('idle');
  readonly state = {
    participants$: this.people,
    dominantSpeaker$: this.dominantSpeaker,
    connection$: this.connection,
  };
  readonly camera = new FakeInput();
  readonly microphone = new FakeInput();
  readonly screenShare = new FakeInput();
  readonly speaker = new FakeDevice();
  readonly sendReaction = vi.fn(async (_: CallReaction) => undefined);
  readonly resetReaction = vi.fn((_: string) => undefined);
  /**
   * Holds one handler for each type of event. Registering another for the same type replaces the
   * earlier one.
   */
  private readonly handlers = new Map<CallEventType, (event: CallEvent) => void>();

  constructor(
    readonly id: string,
    readonly type: Call['type'],
  ) {}

  /**
   * Puts Ann at the end of the list, behind those who came before her. Unlike come, it tells no
   * handler.
   */
  readonly join = vi.fn(async () => {
    this.people.next([...this.people.value, participant('ann')]);
  });
  readonly leave = vi.fn(async () => undefined);
  readonly reject = vi.fn(async () => undefined);

  on(type: CallEventType, handler: (event: CallEvent) => void): () => void {
    this.handlers.set(type, handler);
    return () => this.handlers.delete(type);
  }

  /**
   * Changes the list once for all newcomers, then sends one event for each. With two newcomers,
   * the handler sees both in the list already at the first event.
   */
  come(...people: readonly CallParticipant[]): void {
    this.people.next([...this.people.value, ...people]);
    people.forEach((one) => this.tell('call.session_participant_joined', one));
  }

  /**
   * Lets all windows of one user leave, with one event for each. The filter makes a list of its
   * own, so leaveWindow may replace the current one during the loop.
   */
  go(userId: string): void {
    this.people.value.filter((one) => one.userId === userId).forEach((one) => this.leaveWindow(one));
  }

  /**
   * Goes by the session and not by the user, so a second window of the same person stays.
   */
  leaveWindow(gone: CallParticipant): void {
    this.people.next(this.people.value.filter(({ sessionId }) => sessionId !== gone.sessionId));
    this.tell('call.session_participant_left', gone);
  }

  private tell(type: CallEventType, one: CallParticipant): void {
    this.handlers.get(type)?.({ type, participant: one });
  }
}
