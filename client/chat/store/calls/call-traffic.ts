import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { LoggerService } from '@client/core/logging/logger.service';
import { ServerEventHandlers } from '@client/core/socket/server-events';
import { CallParticipantStatus, CallSessionParticipant } from '@common/protocol/call-records';
import { CallState, ChatTypes } from '@common/protocol/chat-enums';
import { ServerEventOf } from '@common/protocol/server-event';

import { ChatStore } from '../chat-store';
import { CallRingers } from './call-ringers';
import { CallSessions } from './call-sessions';
import { ChatCalls } from './chat-calls';

const UNANSWERED: readonly CallParticipantStatus[] = [
  CallParticipantStatus.Rejected,
  CallParticipantStatus.Missed,
];

/** Follows the calls of chats: which of them run, who is in them, and what rings here. */
export class CallTraffic {
  private readonly auth = inject(AuthFacade);
  private readonly calls = inject(ChatCalls);
  private readonly logger = inject(LoggerService);

  constructor(
    private readonly store: ChatStore,
    private readonly sessions: CallSessions,
    private readonly ringers: CallRingers,
    private readonly loadChannel: (chatId: string) => Promise<void>,
  ) {}

  readonly socketHandlers: ServerEventHandlers = {
    HalvioCallStarted: ({ callRoomId, channelId, callId, callSessionId }) => {
      if (!callRoomId && channelId) {
        const status = CallState.InProgress;
        const latestHalvioCall = { id: callId, latestCallSessionId: callSessionId, status };
        this.store.patchChat(channelId, (chat) => ({ ...chat, latestHalvioCall }));
      }
    },
    HalvioCallEnded: ({ callRoomId, channelId, callId }) => {
      this.ringers.dismissInvitedCallRinger(callId);
      if (!callRoomId && channelId) {
        this.store.patchChat(channelId, (chat) =>
          chat.latestHalvioCall?.id === callId
            ? { ...chat, latestHalvioCall: { ...chat.latestHalvioCall, status: CallState.Ended } }
            : chat,
        );
      }
    },
    HalvioCallRinging: (event) => this.ring(event),
    HalvioCallAnswered: (event) => this.followAnswer(event),
    HalvioCallRejected: (event) => this.followAnswer(event),
    HalvioCallMissed: (event) => this.followAnswer(event),
    HalvioCallStoppedRinging: (event) => this.stopRinging(event),
    HalvioCallSessionUpdated: (event) => this.followSession(event),
  };

  /** Called when the chats have been read again: calls may have ended while no event could tell. */
  catchUp(): void {
    this.ringers.dismissAll(({ callId, channelId = '' }) => {
      const { id, status } = this.store.chat(channelId)?.latestHalvioCall ?? {};
      return id === callId && status === CallState.Ended;
    });
  }

  stopRinging({ callId, channelId }: { readonly callId: string; readonly channelId?: string }): void {
    this.ringers.dismissInvitedCallRinger(callId);
    if (channelId) {
      this.ringers.dismissCallRinger(channelId);
    }
  }

  private ring(event: ServerEventOf<'HalvioCallRinging'>): Promise<void> | undefined {
    const { callId, channelId, orgId, callerUserId, isInvite, invitedByUserId, participantCount = 0 } = event;
    const me = this.auth.currentUserId();
    if (!me || callerUserId === me) {
      return undefined;
    }
    const isElsewhere = orgId !== this.auth.currentOrgId();
    if (isInvite) {
      const crossOrgId = isElsewhere ? orgId : undefined;
      return this.ringers.showInvitedCallRinger(callId, invitedByUserId, crossOrgId, participantCount);
    }
    if (!channelId) {
      return undefined;
    }
    if (isElsewhere) {
      this.logger.debug(
        '[HalvioFacade] Received call ringing event for a cross-org call. Showing cross-org ringer.',
        { channelId, callId, orgId },
      );
      return this.ringers.showCrossOrgCallRinger(channelId, callId, orgId);
    }
    // A hidden conversation comes back with the call, and its record a moment later.
    const isThere = () => this.store.chat(channelId) !== undefined;
    return this.ringers.showCallRinger(
      channelId,
      callId,
      isThere() || this.loadChannel(channelId).then(isThere),
    );
  }

  /** An answer in one window ends the ringing in all windows of that person. */
  private followAnswer(event: {
    readonly userId: string;
    readonly callId: string;
    readonly channelId?: string;
  }) {
    if (event.userId === this.auth.currentUserId()) {
      this.stopRinging(event);
    }
  }

  private followSession({
    type: _type,
    callRoomId,
    channelId,
    callId,
    callSessionId,
    ...news
  }: ServerEventOf<'HalvioCallSessionUpdated'>): void {
    if (callRoomId || !channelId) {
      return;
    }
    const { participants = [], currentParticipantCount: count } = news;
    const me = this.auth.currentUserId();
    const isInCall = participants.some(
      ({ userId, participantStatus }) => userId === me && participantStatus === CallParticipantStatus.Active,
    );
    if (isInCall) {
      this.ringers.dismissInvitedCallRinger(callId);
    } else {
      this.ringers.setInviteRingerParticipantCount(callId, count);
    }
    const chat = this.store.chat(channelId);
    if (chat?.latestHalvioCall?.latestCallSessionId !== callSessionId) {
      return;
    }
    const before = this.sessions.get(callSessionId)?.currentParticipantCount;
    // Held also while the session is being read, since that answer may be older.
    this.sessions.hold({ ...news, id: callSessionId, halvioCallId: callId });
    const isCallOfWindow = this.calls.ofWindow()?.callChannelId() === channelId;
    if (count === 0 || isInCall) {
      this.ringers.dismissCallRinger(channelId);
    } else if (chat.type === ChatTypes.Direct && before === 0 && !isCallOfWindow) {
      void this.ringers.showCallRinger(channelId, callId);
    }
    if (isCallOfWindow && hasNobodyToWaitFor(participants.filter(({ userId }) => userId !== me))) {
      this.calls.ofWindow()?.stopOutgoingRingtone();
    }
  }
}

/** Whether everybody else in the chat has declined or missed the call. */
function hasNobodyToWaitFor(others: readonly CallSessionParticipant[]): boolean {
  const members = others.filter(({ isInvitee }) => !isInvitee);
  return (
    members.length > 0 && members.every(({ participantStatus }) => UNANSWERED.includes(participantStatus))
  );
}
