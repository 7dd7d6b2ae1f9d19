/*
 * Lets a person in a call ring others, and lets a person who is being rung refuse. What can be
 * offered is computed from feature flags, the call state and the current org, while the people
 * come from an audience source that may be missing. The two directions treat failure differently:
 * an invitation reports it to the person and resolves, a refusal passes it on to the caller unless
 * the call is already gone.
 */
import { Service, computed, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { LoggerService } from '@client/core/logging/logger.service';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { AudienceSourceRegistry } from '@client/orgs/audience/audience-source-registry';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';

import { CallsApi } from '../api/calls-api';
import { StreamApiService } from '../kit/stream-api.service';
import { CallNotices } from '../pop-out/call-notices';
import { CallStore } from './call-store';

/**
 * The HTTP status for something that no longer exists, here a call that has ended.
 */
const GONE = 410;

/** Rings people into the call, and declines calls that ring here. */
@Service()
export class CallInvitations {
  private readonly state = inject(CallStore).state;
  private readonly api = inject(CallsApi);
  private readonly stream = inject(StreamApiService);
  private readonly sounds = inject(SoundNotificationService);
  private readonly notices = inject(CallNotices);
  private readonly logger = inject(LoggerService);
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly audience = inject(AudienceSourceRegistry).source;
  private readonly flags = inject(LaunchDarklyFacade);
  private readonly hasCalls = this.flags.hasFlag(FeatureFlag.EnableCalls);
  private readonly hasInvites = this.flags.hasFlag(FeatureFlag.EnableCallInvites);

  /** People who were invited to the call themselves have no chat here, and can't invite others. */
  readonly canInvite = computed(
    () => this.hasCalls() && this.hasInvites() && !!this.state.call() && !!this.state.callChannelId(),
  );
  readonly inviteCandidates = computed(() => this.audience()?.people() ?? []);
  /** The org of the call, while the person has another one open. Only people of that org can come. */
  readonly inviteOrgMismatch = computed(() => {
    // There is no mismatch when no call org is known or it is the open one. An org missing from
    // the map still counts as a mismatch, with a general phrase for its name.
    const callOrgId = this.state.callOrgId();
    return callOrgId && callOrgId !== this.auth.currentOrgId()
      ? { orgName: this.orgs.orgsMap().get(callOrgId)?.name ?? "the call's organization" }
      : undefined;
  });

  readonly loadInviteCandidates = (): void => this.audience()?.ensureLoaded();

  readonly switchToCallOrg = (): void => {
    const callOrgId = this.state.callOrgId();
    if (callOrgId) {
      // The channel id is encoded so that it stays one segment of the path.
      this.orgs.switchOrgs(callOrgId, `/${encodeURIComponent(this.state.callChannelId() ?? '')}`);
    }
  };

  /**
   * Does nothing without a call or with an empty list. A failed request doesn't reach the caller,
   * so a resolved promise doesn't mean that anybody was invited.
   */
  readonly inviteToCall = async (userIds: readonly string[]): Promise<void> => {
    const call = this.state.call();
    if (!call || !userIds.length) {
      return;
    }
    try {
      await this.api.inviteToCall(call.id, userIds);
    } catch (error) {
      this.logger.error('[CallFacade] Failed to invite people to the call', error);
      this.notices.showError(
        isGone(error) ? 'This call has ended.' : "We couldn't add people to the call. Please try again.",
      );
    }
  };

  readonly declineCall = (callId: string, channelId: string): Promise<void> =>
    this.decline(() => this.stream.declineCall(callId, channelId));

  readonly declineInvitedCall = (callId: string): Promise<void> =>
    this.decline(() => this.stream.declineInvitedCall(callId));

  private async decline(refuse: () => Promise<void>): Promise<void> {
    // Silences the ring before the request, so that it stops even if the service is slow or the
    // refusal fails.
    this.sounds.stop();
    try {
      await refuse();
    } catch (error) {
      // A call that has just ended needs no refusal.
      if (!isGone(error)) {
        throw error;
      }
    }
  }
}

const isGone = (error: unknown) => isHttpErrorResponse(error) && error.status === GONE;
