import { Service, inject } from '@angular/core';

import { CurrentCall } from '@client/calls/current-call';
import { chosenRoom } from '@client/chat/store/calls/chosen-room';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { Feedback } from '@client/core/feedback/feedback';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { LoggerService } from '@client/core/logging/logger.service';
import { OneTimeMark } from '@client/core/storage/one-time-mark';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { isValidCallRoomId } from '@common/desktop/deep-links';
import { CallRoomOrg } from '@common/protocol/call-room-records';

import { isConfirmed } from '../state/is-confirmed';
import { RoomJoining } from '../state/room-joining';
import { callRoomJoinErrorMessages } from '../state/room-texts';
import { RoomLookup } from './room-lookup';

const LOOKUP_PATIENCE_MS = 5000;

/** Notes that the page goes to the room's org, so that it neither asks there again nor switches once more. */
const switchedForRoom = new OneTimeMark('call-room-org-switch', 120_000);

/** Joins the room to which a link has brought somebody, in whichever of their orgs it is. */
@Service()
export class RoomLink {
  private readonly lookup = inject(RoomLookup);
  private readonly joining = inject(RoomJoining);
  private readonly calls = inject(CurrentCall);
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly flags = inject(LaunchDarklyFacade);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  async follow(roomId: string): Promise<void> {
    const isChosen = chosenRoom.take(roomId);
    const hasSwitched = switchedForRoom.take(roomId);
    const needed = [FeatureFlag.EnableCalls, FeatureFlag.EnableCallRooms];
    if (!needed.every((flag) => this.flags.hasFlag(flag)())) {
      this.logger.debug('[CallRooms] Ignoring the link of a room: call rooms are disabled');
      return;
    }
    const org = isValidCallRoomId(roomId) ? await this.lookup.find(roomId, LOOKUP_PATIENCE_MS) : 'NotFound';
    if (org === 'NotFound') {
      return this.refuse('NotFound');
    }
    // Without an answer the room may well be in this org.
    const isElsewhere = org !== undefined && org.orgId !== this.auth.currentOrgId();
    if (isElsewhere && (hasSwitched || !(await this.isMine(org)))) {
      return this.refuse('Forbidden');
    }
    if (!hasSwitched && !(await this.isWanted(roomId, org, isChosen))) {
      return;
    }
    if (isElsewhere) {
      await this.calls.leaveCall();
      switchedForRoom.leave(roomId);
      this.orgs.switchOrgs(org.orgId, `/?callRoom=${encodeURIComponent(roomId)}`);
    } else {
      await this.joining.enter(roomId);
    }
  }

  private refuse(reason: 'NotFound' | 'Forbidden'): void {
    this.feedback.showError(callRoomJoinErrorMessages[reason]);
  }

  private async isMine({ orgId }: CallRoomOrg): Promise<boolean> {
    if (!this.orgs.orgsMap().has(orgId)) {
      await this.orgs.loadOrgs();
    }
    return this.orgs.orgsMap().has(orgId);
  }

  /** Asks one question at most: about the call that would end, or else whether the link was followed on purpose. */
  private isWanted(roomId: string, org: CallRoomOrg | undefined, isChosen: boolean): Promise<boolean> {
    if (this.calls.isThere() || isChosen) {
      return this.joining.confirmLeaveCurrentCall(roomId);
    }
    return isConfirmed(this.feedback, {
      title: 'Join this call?',
      message: `The link leads to a call room of ${org?.orgName ?? 'your organization'}. Others in the call can hear you once you’re in.`,
      primaryButton: 'Join call',
    });
  }
}
