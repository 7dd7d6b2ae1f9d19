import { Signal, computed, effect, inject, untracked } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { MessageBlockType } from '@common/protocol/chat-enums';
import { Todo, TodoType } from '@common/protocol/todo-records';

import { TodosChatBridge } from '../chat/todos-chat-bridge';

/**
 * The message or chat that a to-do was made from. It is loaded when it isn't known yet; that of another org is
 * out of reach until the person goes there.
 */
export class TodoTarget {
  private readonly chats = inject(TodosChatBridge);
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);

  readonly isHere = computed(() => this.todo().orgId === this.auth.currentOrgId());
  readonly otherOrg = computed(() =>
    this.isHere() ? undefined : this.orgs.orgsMap().get(this.todo().orgId),
  );
  private readonly isMessage = computed(() => this.todo().type === TodoType.Message);

  readonly message = computed(() =>
    this.isHere() && this.isMessage()
      ? this.chats.referencedMessages().get(this.todo().messageId ?? '')
      : undefined,
  );
  readonly channel = computed(() =>
    this.isHere() ? this.chats.channelMap().get(this.todo().channelId ?? '') : undefined,
  );
  readonly isMessageDeleted = computed(
    () =>
      this.message()?.body.some((block) => block.type === MessageBlockType.Text && block.isDeleted) ?? false,
  );
  readonly isChannelUnavailable = computed(
    () => this.isHere() && this.chats.unavailableChannelIds().has(this.todo().channelId ?? ''),
  );
  readonly canJump = computed(
    () => this.todo().type !== TodoType.Plain && !this.isMessageDeleted() && !this.isChannelUnavailable(),
  );

  constructor(private readonly todo: Signal<Todo>) {
    effect(() => {
      const { channelId, messageId, type } = this.todo();
      if (type === TodoType.Plain || !this.isHere() || !channelId) {
        return;
      }
      if (!this.channel() && !this.isChannelUnavailable()) {
        untracked(() => this.chats.loadReferenceChannel(channelId));
      }
      if (this.isMessage() && !this.message() && messageId) {
        untracked(() => this.chats.loadReferenceMessage(messageId, channelId));
      }
    });
  }
}
