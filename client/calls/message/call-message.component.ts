/*
 * Shows a call message in a list of messages: a sentence on what became of the call and, while it
 * runs, a button to join or leave it. `readCall` derives the sentence from the message's block and
 * the session in the store. Two effects ask for that session and for the people who took part, and
 * the computed values follow once those arrive.
 */
import {
  Component,
  Injector,
  computed,
  effect,
  inject,
  input,
  runInInjectionContext,
  untracked,
} from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ChatCalls } from '@client/chat/store/calls/chat-calls';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ChatMessage } from '@common/protocol/chat-records';

import { CurrentCall } from '../current-call';
import { callBlockOf, readCall } from './call-message';

/** What became of a call, and the way into it while it runs. */
@Component({
  selector: 'halvio-call-message',
  imports: [ButtonComponent],
  template: `
    <p>{{ call().sentence }}</p>
    @if (call().isRunning && channel() && hasCalls()) {
      @if (isIn()) {
        <button class="vyn-button vyn-secondary small-button pill-button" (click)="leaveCall()">Leave</button>
      } @else {
        <button class="vyn-button vyn-primary small-button pill-button" (click)="joinCall()">Join</button>
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: 12px;
      align-items: center;
      min-height: 20px;
    }

    p {
      margin: 0;
      color: var(--color-text-secondary);
      font: var(--type-text);
      overflow-wrap: anywhere;
    }

    // The row is as high with the button as without.
    button {
      flex: none;
      margin: -2px 0;
    }
  `,
})
export class CallMessageComponent {
  readonly message = input.required<ChatMessage>();

  private readonly injector = inject(Injector);
  private readonly store = inject(HalvioFacade);
  private readonly chats = inject(HalvioDataState).channelMap;
  private readonly currentCall = inject(CurrentCall);
  private readonly calls = inject(ChatCalls).ofWindow;
  /** Whether this page can show calls, which not every page can. */
  protected readonly hasCalls = computed(() => this.calls() !== undefined);

  /**
   * `readCall` uses `inject`, which works only in an injection context, and a computed runs after
   * construction, outside of one. The signals read inside are still tracked, so the sentence
   * changes when the session or a name arrives.
   */
  protected readonly call = computed(() =>
    runInInjectionContext(this.injector, () => readCall(this.message())),
  );
  /**
   * Undefined while the chat isn't in the map. Then the template shows no button and `joinCall`
   * does nothing.
   */
  protected readonly channel = computed(() => this.chats().get(this.message().chatId));
  /**
   * Compares calls, not chats: someone who is in another call of the same chat is still offered
   * "Join".
   */
  protected readonly isIn = computed(() => this.currentCall.callId() === this.call().callId);

  constructor() {
    const users = inject(UsersFacade);
    // Loads the session itself, since the message may stand in another list than the chat's own, such as that of a
    // search.
    effect(() => {
      const message = this.message();
      // Untracked, so that signals read while loading don't start the effect again. Only another
      // message does.
      untracked(() => this.store.loadCallSessionsForMessages([message]));
    });
    // Runs again when the session arrives or changes. Until then the list of ids is empty.
    effect(() => {
      const session = this.store.callSessionMap().get(callBlockOf(this.message())?.callSessionId ?? '');
      const userIds = session?.participants?.map(({ userId }) => userId) ?? [];
      untracked(() => users.loadUsersByIds(userIds));
    });
  }

  protected joinCall(): void {
    const channel = this.channel();
    if (channel) {
      void this.currentCall.joinCall(channel, this.call().callId);
    }
  }

  protected leaveCall(): void {
    void this.currentCall.leaveCall();
  }
}
