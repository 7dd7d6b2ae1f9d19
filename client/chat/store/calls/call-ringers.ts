import { inject, signal } from '@angular/core';

import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { SoundType } from '@client/core/sounds/sound-type';
import { withoutKey } from '@client/core/utils/without-key';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { AlertNotificationsService } from '@client/ui-kit/alerts/alert-notifications.service';
import { AlertRank } from '@client/ui-kit/alerts/alert-stack';

import { ChatCalls, RingingCall } from './chat-calls';

const chatRinger = (channelId = '') => `call-ringing-${channelId}`;
const inviteRinger = (callId: string) => `call-invite-${callId}`;

/** The corner alerts for calls that ring, one for each chat and each invitation. */
export class CallRingers {
  private readonly alerts = inject(AlertNotificationsService);
  private readonly sounds = inject(SoundNotificationService);
  private readonly calls = inject(ChatCalls);
  private readonly users = inject(UsersFacade);

  /** What rings at the moment, by the id of its alert. */
  private readonly ringing = new Map<string, RingingCall>();
  private readonly counts = signal<ReadonlyMap<string, number>>(new Map());
  /** How many are in a call to which the person is invited, by the call's id. */
  readonly inviteRingerParticipantCounts = this.counts.asReadonly();

  /** The call counts as ringing at once. Its alert waits until the chat is there, which may still be on its way. */
  readonly showCallRinger = (
    channelId: string,
    callId: string,
    isThere: boolean | Promise<boolean> = true,
  ): Promise<void> => this.show(chatRinger(channelId), { channelId, callId }, isThere);

  readonly showCrossOrgCallRinger = (channelId: string, callId: string, crossOrgId: string): Promise<void> =>
    this.show(chatRinger(channelId), { channelId, callId, crossOrgId });

  readonly showInvitedCallRinger = (
    callId: string,
    invitedByUserId?: string,
    crossOrgId?: string,
    participantCount = 0,
  ): Promise<void> => {
    this.setCount(callId, participantCount);
    return this.show(inviteRinger(callId), { callId, isInvite: true, invitedByUserId, crossOrgId });
  };

  setInviteRingerParticipantCount(callId: string, count: number): void {
    if (this.ringing.has(inviteRinger(callId))) {
      this.setCount(callId, count);
    }
  }

  readonly dismissCallRinger = (channelId: string): void => this.dismiss(chatRinger(channelId));
  readonly dismissInvitedCallRinger = (callId: string): void => this.dismiss(inviteRinger(callId));
  dismissAll(isMeant: (call: RingingCall) => boolean = () => true): void {
    [...this.ringing].filter(([, call]) => isMeant(call)).forEach(([id]) => this.dismiss(id));
  }

  /**
   * Sounds until somebody answers. Whoever is in a call already, in whatever window, hears it only once. Where nobody
   * could answer, it doesn't sound.
   */
  readonly playRingtone = (): void => {
    const calls = this.calls.ofWindow();
    if (!calls) {
      return;
    }
    const isTalking = calls.isThere() || this.users.currentUser()?.isInCall;
    this.sounds[this.ringing.size > 0 && !isTalking ? 'playLoop' : 'play'](SoundType.CallRinging1);
  };

  /** Ends the ringing of a call that the person has answered in its alert, which then fades by itself. */
  readonly silence = ({ callId, channelId, isInvite }: RingingCall): void =>
    this.forget(isInvite ? inviteRinger(callId) : chatRinger(channelId));

  private async show(
    id: string,
    call: RingingCall,
    isThere: boolean | Promise<boolean> = true,
  ): Promise<void> {
    const calls = this.calls.ofWindow();
    if (!calls || this.ringing.has(id)) {
      return;
    }
    this.ringing.set(id, call);
    const [ringer, canAnswer] = await Promise.all([calls.loadRinger(), isThere]).catch((error: unknown) => {
      // Without this the next call in this chat couldn't ring.
      this.forget(id);
      throw error;
    });
    // Somebody may have answered elsewhere while the alert's code was on its way.
    if (this.ringing.get(id) !== call) {
      return;
    }
    if (canAnswer) {
      this.alerts.showBottomAlert(id, ringer, call, undefined, AlertRank.Ringing);
    } else {
      this.forget(id);
    }
  }

  private dismiss(id: string): void {
    if (this.ringing.has(id)) {
      this.forget(id);
      this.alerts.closeAlert(id);
    }
  }

  private forget(id: string): void {
    const callId = this.ringing.get(id)?.callId;
    this.ringing.delete(id);
    this.counts.update((counts) => withoutKey(counts, callId ?? ''));
    if (this.ringing.size === 0) {
      this.sounds.stop(SoundType.CallRinging1);
    }
  }

  private setCount(callId: string, count: number): void {
    this.counts.update((counts) => new Map(counts).set(callId, count));
  }
}
