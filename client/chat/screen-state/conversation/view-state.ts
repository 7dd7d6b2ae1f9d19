import { DestroyRef, ElementRef, Service, computed, inject } from '@angular/core';

import { CurrentUserGroupsFacade } from '@client/orgs/groups/current-user-groups.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { PageSight } from '@client/ui-kit/aside/page-sight';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatMessage } from '@common/protocol/chat-records';

import { connectionsOf } from '../chat-section-utils';
import { ChannelContext } from './channel-context';
import {
  ChatActor,
  canPinInChat,
  canPostInChat,
  canPostInThreadsOf,
  findChatMembership,
} from './chat-permissions';
import { ConversationSignals } from './conversation-signals';

/**
 * What one conversation view shows, and what the signed-in person may do there. Each view has its own, so
 * `currentChannel` and the like needn't be those of the address, which `HalvioDataState` has.
 */
@Service({ autoProvided: false })
export class ViewState extends ConversationSignals {
  private readonly context = inject(ChannelContext);
  private readonly groups = inject(CurrentUserGroupsFacade);
  private readonly people = inject(UsersFacade);
  private readonly connections = inject(OrgsFacade).activeExternalConnections;
  private readonly reading = new Map<string, string>();
  private readonly sight = inject(PageSight);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly channelId = computed(() => this.context.channelId() ?? '');
  readonly threadId = computed(() => this.context.threadId() ?? '');
  protected override readonly shownChannelId = this.channelId;
  protected override readonly shownThreadId = this.threadId;

  /** Whether a side panel covers the conversation, as it does inside other screens. */
  readonly isObscured = computed(() => !this.context.isPrimary && this.context.activePanel() !== null);
  /** Whether the person has the conversation before their eyes. Only then it is being read. */
  readonly isSeen = computed(() => !this.isObscured() && this.sight.isSeen(this.host));

  private readonly actor = computed((): ChatActor => ({
    userId: this.auth.currentUserId(),
    userGroupIds: this.groups.groupIds(),
  }));

  readonly currentMembership = computed(() =>
    findChatMembership(this.currentChannel(), this.auth.currentUserId()),
  );
  /** Whether this is a direct message with a visitor whose connections don't allow any. */
  readonly isClosedToVisitor = computed(() => {
    const { type, memberships = [] } = this.currentChannel() ?? {};
    return (
      type === ChatTypes.Direct &&
      memberships.some(({ user: { id } }) => {
        const user = this.people.usersMap().get(id);
        const connections = user?.isConnectedUser ? connectionsOf(user, this.connections()) : [];
        return connections.length > 0 && !connections.some(({ allowDirectMessages }) => allowDirectMessages);
      })
    );
  });
  private readonly isBlocked = computed(() => this.isCurrentChannelZibDM() || this.isClosedToVisitor());
  readonly canPostInChannel = computed(() =>
    canPostInChat(this.currentChannel(), this.actor(), this.isBlocked()),
  );
  readonly canPostInThreads = computed(() =>
    canPostInThreadsOf(this.currentChannel(), this.actor(), this.isBlocked()),
  );
  readonly canPostInCurrentChannelOrThread = computed(() =>
    this.context.isChannelMode() ? this.canPostInChannel() : this.canPostInThreads(),
  );
  /** In a thread the rights of its channel hold. */
  readonly canPinInCurrentChannelOrThread = computed(() => canPinInChat(this.currentChannel(), this.actor()));

  /** The id of the chat that this view shows. A thread and its channel stand in views of their own. */
  private readonly shownId = computed(() =>
    this.context.isChannelMode() ? this.channelId() : this.threadId(),
  );

  constructor() {
    super();
    const close = this.store.openConversation({
      chatIds: () => [this.channelId(), this.threadId()],
      seenChatId: () => (this.isSeen() ? this.shownId() : undefined),
      readingMessageId: (chatId) => this.reading.get(chatId),
    });
    inject(DestroyRef).onDestroy(close);
  }

  /**
   * Notes which message is being read, or nothing while the person is at the newest one. After a gap in the
   * connection the list is loaded around it.
   */
  setReadingMessage(chatId: string, messageId: string | undefined): void {
    if (messageId) {
      this.reading.set(chatId, messageId);
    } else {
      this.reading.delete(chatId);
    }
  }

  dismissEphemeralMessage(message: ChatMessage): void {
    this.store.dismissEphemeralMessage(message);
  }
}
