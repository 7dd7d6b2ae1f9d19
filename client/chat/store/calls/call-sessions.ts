import { computed, effect, inject, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { CallSessionsApi } from '@client/core/api/chat/call-sessions-api';
import { withMerged } from '@client/core/facade/collection-state';
import { Loader } from '@client/core/facade/loader';
import { CallSession } from '@common/protocol/call-records';
import { CallState, MessageBlockType } from '@common/protocol/chat-enums';
import { ChatMessage } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';

/** Where a talk took place. */
interface CallPlace {
  readonly chatId: string;
  readonly callId: string;
}

/** The talks that chats and their messages refer to: who was in them, and for how long. */
export class CallSessions {
  private readonly api = inject(CallSessionsApi);
  private readonly sessions: Loader<string>;
  private readonly places = new Map<string, CallPlace>();

  constructor(private readonly store: ChatStore) {
    this.sessions = store.loader({
      read: ([sessionId = '']) => {
        const { chatId, callId } = this.places.get(sessionId) as CallPlace;
        return this.api.getCallSession(store.chat(chatId) ?? { id: chatId }, callId, sessionId);
      },
      held: (sessionId) => this.get(sessionId),
      write: (session) => this.hold(session),
      isShown: (sessionId) => !this.get(sessionId)?.endedDateTime,
      mostKeys: 1,
    });
    this.followRunningCalls();
  }

  get(sessionId: string | undefined): CallSession | undefined {
    return this.store.state.callSessions().entityMap.get(sessionId ?? '');
  }

  hold(session: CallSession): void {
    patchState(this.store.state, ({ callSessions }) => ({
      callSessions: withMerged(callSessions, [session]),
    }));
  }

  readonly loadCallSession = async (chatId: string, callId: string, sessionId: string): Promise<void> => {
    if (this.store.chat(chatId)) {
      this.places.set(sessionId, { chatId, callId });
      await this.sessions.load(sessionId);
    }
  };

  readonly loadCallSessionsForMessages = (messages: readonly ChatMessage[]): void => {
    for (const { chatId, body } of messages) {
      const { type, callId, callSessionId } = body[0] ?? {};
      if (type === MessageBlockType.HalvioCallMessageBlock && callId && callSessionId) {
        void this.loadCallSession(chatId, callId, callSessionId);
      }
    }
  };

  /** Lists and headers tell how many are in the running call of a chat. */
  private followRunningCalls(): void {
    const running = computed(
      () =>
        this.store.state
          .channels()
          .entities.filter(({ latestHalvioCall: call }) => call?.status === CallState.InProgress)
          .map(
            ({ id, latestHalvioCall: call }) =>
              [id, call?.id ?? '', call?.latestCallSessionId ?? ''] as const,
          ),
      { equal: (a, b) => a.join() === b.join() },
    );
    effect(() => {
      const calls = running();
      untracked(() =>
        calls.forEach(([chatId, callId, sessionId]) => {
          if (sessionId) {
            void this.loadCallSession(chatId, callId, sessionId);
          }
        }),
      );
    });
  }
}
