import { Service, inject } from '@angular/core';

import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { LoggerService } from '@client/core/logging/logger.service';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { CallsApi } from '../api/calls-api';
import { StreamApiService } from '../kit/stream-api.service';
import { CallStore } from './call-store';

const GONE = 410;

/** Rings people into the call, and declines calls that ring here. */
@Service()
export class CallInvitations {
  private readonly state = inject(CallStore).state;
  private readonly api = inject(CallsApi);
  private readonly stream = inject(StreamApiService);
  private readonly sounds = inject(SoundNotificationService);
  private readonly notifications = inject(NotificationService);
  private readonly logger = inject(LoggerService);

  readonly inviteToCall = async (userIds: readonly string[]): Promise<void> => {
    const call = this.state.call();
    if (!call || !userIds.length) {
      return;
    }
    try {
      await this.api.inviteToCall(call.id, userIds);
    } catch (error) {
      this.logger.error('[CallFacade] Failed to invite people to the call', error);
      this.notifications.showError(
        isHttpErrorResponse(error) && error.status === GONE
          ? 'This call has ended.'
          : "We couldn't add people to the call. Please try again.",
      );
    }
  };

  readonly declineCall = (callId: string, channelId: string): Promise<void> => {
    this.sounds.stop();
    return this.stream.declineCall(callId, channelId);
  };

  readonly declineInvitedCall = (callId: string): Promise<void> => {
    this.sounds.stop();
    return this.stream.declineInvitedCall(callId);
  };
}
