/*
 * Shows one ringing call as an alert and carries out the person's answer. The inputs are gathered
 * into a single signal, from which the ringer's face is derived and which is also handed on when
 * the ringing is silenced or declined. Joining takes one of three ways: a switch to another org,
 * an invitation, or a call in a chat of the current org. Each way ends in the same step, which
 * silences the ringer and closes the alert, but a call in a chat gets there only after joining has
 * worked.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { RingingCall } from '@client/chat/store/calls/chat-calls';
import { answeredCall } from '@client/chat/store/calls/answered-call';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { AlertBaseDirective } from '@client/ui-kit/alerts/alert-base.directive';
import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Headset_Fill, IconComponent } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

import { CurrentCall } from '../current-call';
import { ringerFace } from './ringer-face';

const MOST_AVATARS = 5;

/** Asks whether somebody wants to join a call that rings. */
@Component({
  selector: 'halvio-call-ringer',
  imports: [AvatarComponent, ButtonComponent, IconComponent, MatTooltip, TooltipIfClippedDirective],
  templateUrl: './call-ringer.component.html',
  styleUrls: ['../alert-card.scss', './call-ringer.component.scss'],
})
export class CallRingerComponent extends AlertBaseDirective {
  /** The chat that rings; missing for an invitation. */
  readonly channelId = input<string>();
  readonly callId = input.required<string>();
  /** The org of the call, if that isn't the current one. */
  readonly crossOrgId = input<string>();
  readonly isInvite = input<boolean>();
  readonly invitedByUserId = input<string>();

  private readonly store = inject(HalvioFacade);
  private readonly chats = inject(HalvioDataState).channelMap;
  private readonly orgs = inject(OrgsFacade);
  private readonly currentCall = inject(CurrentCall);
  protected readonly icons = { Headset_Fill };

  /**
   * Stays unread while the fields are set up, because `callId` is a required input and reading it
   * before it is bound throws. It must stand above `face`, which takes it as an argument.
   */
  private readonly ringing = computed((): RingingCall => ({
    channelId: this.channelId(),
    callId: this.callId(),
    crossOrgId: this.crossOrgId(),
    isInvite: this.isInvite(),
    invitedByUserId: this.invitedByUserId(),
  }));
  protected readonly face = ringerFace(this.ringing);
  protected readonly avatars = computed(() => this.face().avatars.slice(0, MOST_AVATARS));
  /**
   * With 8 avatars, 5 are shown and this is 3; with 5 or fewer it is 0.
   */
  protected readonly hiddenCount = computed(() => this.face().avatars.length - this.avatars().length);
  protected readonly isJoining = signal(false);

  constructor() {
    super();
    // Loads the code of calls, since the person may answer at any moment.
    this.currentCall.load().catch(() => undefined);
  }

  /**
   * The alert closes first and doesn't wait for the decline to get through. For a call of another
   * org, the ringer is only silenced here and no decline is sent.
   */
  protected decline(): void {
    this.answered();
    if (!this.crossOrgId()) {
      void this.currentCall.decline(this.ringing());
    }
  }

  /**
   * The other org is checked before the invitation, since an invitation can come from another org
   * too and then also needs the switch.
   */
  protected async join(): Promise<void> {
    const orgId = this.crossOrgId();
    if (orgId) {
      this.joinInOrg(orgId);
    } else if (this.isInvite()) {
      this.answered();
      await this.currentCall.joinInvitedCall(this.callId(), this.invitedByUserId());
    } else {
      await this.joinHere();
    }
  }

  /** The alert stays if joining fails, so that the person can try again. */
  private async joinHere(): Promise<void> {
    // Without a known chat there is nothing to join, so the alert stays open and unchanged.
    const channel = this.chats().get(this.channelId() ?? '');
    if (!channel) {
      return;
    }
    this.isJoining.set(true);
    if (await this.currentCall.joinCall(channel, this.callId())) {
      this.answered();
    }
    this.isJoining.set(false);
  }

  /** The page of the other org joins by itself, because it finds the mark. */
  private joinInOrg(orgId: string): void {
    const [callId, channelId = ''] = [this.callId(), this.channelId()];
    answeredCall.leave(callId);
    const query = new URLSearchParams(
      this.isInvite()
        ? { halvioInviteCallId: callId }
        : { halvioCallId: callId, halvioCallChannelId: channelId, autoAcceptCall: '1' },
    );
    // Call `c1` in chat `a b` gives
    // `/a%20b?halvioCallId=c1&halvioCallChannelId=a+b&autoAcceptCall=1`, and an invitation gives
    // `/?halvioInviteCallId=c1`. The path has to be encoded by hand, whereas URLSearchParams
    // encodes its own values.
    this.orgs.switchOrgs(orgId, `/${this.isInvite() ? '' : encodeURIComponent(channelId)}?${query}`);
    this.answered();
  }

  private answered(): void {
    this.store.silenceRinger(this.ringing());
    this.close();
  }
}
