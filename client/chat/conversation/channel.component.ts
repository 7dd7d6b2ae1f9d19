import { Component, ElementRef, computed, effect, inject, signal, untracked, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { RouterOutlet } from '@angular/router';
import { Subject, filter, throttleTime } from 'rxjs';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { ChatTypes } from '@client/core/records/chat-enums';
import { ChatMessage } from '@client/core/records/chat-records';
import { HalvioOnlineUserFacade } from '@client/orgs/presence/halvio-online-user.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { AsideComponent } from '@client/ui-kit/aside/aside.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ArrowSmall_Down, ArrowSmall_Up } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';
import { AutoScrollDirective } from '@client/ui-kit/scroll/auto-scroll.directive';
import { ScrollIsNearEdgeDirective } from '@client/ui-kit/scroll/scroll-is-near-edge.directive';

import { TiptapMessageInputComponent } from '../composer/tiptap-message-input.component';
import { ChannelContext } from '../state/conversation/channel-context';
import { provideChannelContext } from '../state/conversation/provide-channel-context';
import { ViewState } from '../state/conversation/view-state';
import { HalvioDataState } from '../state/halvio-data-state';
import { ChannelHeaderComponent } from './header/channel-header.component';
import { ChannelWelcomeComponent } from './header/channel-welcome.component';
import { MessageListComponent } from './list/message-list.component';
import { ThreadHeaderComponent } from './threads/thread-header.component';
import { ThreadWelcomeComponent } from './threads/thread-welcome.component';
import { ThreadsComponent } from './threads/threads.component';
import { ConversationScroll } from './view/conversation-scroll';
import { chatLabel, disabledInputMessage, typingText, unreadLabel } from './view/conversation-texts';
import { withFirstUnread } from './view/first-unread';
import { Sending } from './view/sending';

const TYPING_PAUSE_MS = 2000;
const FOCUS_DELAY_MS = 100;

/**
 * One conversation: a channel, a direct message, a thread, or the start of one. Where it stands and what it shows
 * follows from its `ChannelContext`; in the main route one view lives on while the chats change.
 */
@Component({
  selector: 'halvio-channel',
  imports: [
    AsideComponent,
    AutoScrollDirective,
    ButtonComponent,
    ChannelHeaderComponent,
    ChannelWelcomeComponent,
    FadeComponent,
    LoaderComponent,
    MessageListComponent,
    RouterOutlet,
    ScrollIsNearEdgeDirective,
    ThreadHeaderComponent,
    ThreadWelcomeComponent,
    ThreadsComponent,
    TiptapMessageInputComponent,
  ],
  templateUrl: './channel.component.html',
  styleUrl: './channel.component.scss',
  providers: [provideChannelContext()],
})
export class ChannelComponent extends BasePageComponent {
  protected readonly context = inject(ChannelContext);
  protected readonly view = inject(ViewState);
  protected readonly chats = inject(HalvioDataState);
  private readonly auth = inject(AuthFacade);
  private readonly users = inject(UsersFacade);
  private readonly presence = inject(HalvioOnlineUserFacade);

  protected readonly icons = { ArrowSmall_Down, ArrowSmall_Up };
  protected readonly unreadLabel = unreadLabel;

  private readonly composer = viewChild(TiptapMessageInputComponent);
  private readonly list = viewChild(MessageListComponent);
  private readonly scrollBox = viewChild<ElementRef<HTMLElement>>('scrollBox');

  protected readonly isChannelMode = this.context.isChannelMode;
  protected readonly isCreating = this.context.isCreatingThread;
  protected readonly parentChannelId = computed(() => this.context.parentChannelId() ?? '');
  protected readonly parentMessageId = computed(() => this.context.messageId() ?? '');

  /** None while a thread is being created. */
  protected readonly chat = computed(() => {
    if (this.isChannelMode()) {
      return this.view.currentChannel();
    }
    return this.isCreating() ? undefined : this.view.currentThread();
  });
  protected readonly chatId = computed(() => this.chat()?.id);
  private readonly parentChannel = computed(() => {
    const id = this.parentChannelId() || this.chat()?.parentChannelId;
    return id ? this.chats.channelMap().get(id) : undefined;
  });
  /** Where a draft of this view lies. */
  private readonly draftKey = computed(
    () => this.chatId() ?? (this.isCreating() ? this.parentMessageId() : ''),
  );

  protected readonly messages = computed((): readonly ChatMessage[] => {
    const chatId = this.chatId();
    if (!chatId) {
      return [];
    }
    const messages = this.isChannelMode()
      ? this.view.currentChannelMessages()
      : this.view.currentThreadMessages();
    return withFirstUnread(messages, this.chats.unreadsMap().get(chatId)?.lastReadDateTime);
  });
  protected readonly loadedAllMessages = computed(() =>
    this.isChannelMode()
      ? this.view.loadedAllCurrentChannelMessages()
      : this.view.loadedAllCurrentThreadMessages(),
  );
  protected readonly hasNewerMessages = computed(() =>
    this.chats.hasNewerMessagesToLoad(this.chatId() ?? '')(),
  );

  private readonly members = computed(() =>
    ((this.chat() ?? this.parentChannel())?.memberships ?? []).filter(
      ({ endedDateTime, user }) => !endedDateTime && user.isActive !== false,
    ),
  );
  protected readonly memberIds = computed(() => this.members().map(({ user }) => user.id));
  protected readonly externalMemberCount = computed(() => {
    const users = this.users.usersMap();
    return this.memberIds().filter((id) => users.get(id)?.isConnectedUser || users.get(id)?.isGuestUser)
      .length;
  });
  protected readonly dmUserCount = computed(() =>
    this.chat()?.type === ChatTypes.Direct ? this.memberIds().length : undefined,
  );
  protected readonly canMentionGroups = computed(
    () => this.view.currentChannelType() !== ChatTypes.Direct || this.memberIds().length > 1,
  );

  protected readonly placeholder = computed(() => {
    const chat = this.chat();
    return chat ? `Message ${chatLabel(chat)}` : 'Start a thread with a message';
  });
  protected readonly canJoin = computed(() => {
    const channel = this.view.currentChannel();
    const membership = this.view.currentMembership();
    return (
      channel?.type === ChatTypes.Public &&
      Boolean(this.auth.currentUserId()) &&
      (!membership || Boolean(membership.endedDateTime))
    );
  });
  protected readonly disabledText = computed(() =>
    disabledInputMessage(
      this.view.currentChannel(),
      !this.isChannelMode(),
      this.view.isCurrentChannelZibDM(),
    ),
  );
  protected readonly typing = computed(() => {
    const ids = this.isChannelMode()
      ? this.view.currentChannelUsersTyping()
      : this.view.currentThreadUsersTyping();
    const users = this.users.usersMap();
    return typingText(
      ids
        .filter((id) => id !== this.auth.currentUserId())
        .map((id) => users.get(id))
        .filter((user) => user !== undefined),
    );
  });
  /** Somebody else was quicker. */
  protected readonly createdThread = computed(() =>
    this.isCreating()
      ? this.chats
          .channels()
          .find(
            ({ parentChannelId, parentMessageId, createdByUserId }) =>
              parentMessageId === this.parentMessageId() &&
              parentChannelId === this.parentChannelId() &&
              createdByUserId !== this.auth.currentUserId(),
          )
      : undefined,
  );

  protected readonly editingMessageId = signal<string | undefined>(undefined);
  protected readonly newThreadName = signal('');
  protected readonly unreadAbove = signal<number | 'unknown'>(0);
  protected readonly unreadBelow = signal(0);
  protected readonly sidebarIsCollapsed = signal(true);
  protected readonly sidebarIsFloating = signal(false);
  protected readonly isObscured = computed(
    () => !this.context.isPrimary && this.context.activePanel() !== null,
  );

  protected readonly sending = new Sending(
    () => this.draftKey(),
    () => this.composer(),
  );
  protected readonly scroll = new ConversationScroll({
    chatId: this.chatId,
    messages: this.messages,
    hasNewerMessagesToLoad: this.hasNewerMessages,
    container: () => this.scrollBox()?.nativeElement,
    scrollToRow: (messageId) => this.list()?.scrollToMessageId(messageId) ?? false,
  });
  private readonly typingNotices = new Subject<string>();
  private handledTarget: unknown;

  constructor() {
    super();
    effect(() => this.showConversation(this.draftKey(), this.chatId()));
    effect(() => this.loadMembers());
    effect(() => {
      if (!this.editingMessageId()) {
        setTimeout(() => this.composer()?.setFocus());
      }
    });
    if (!this.context.isPrimary) {
      effect(() => this.followEmbeddingScreen());
    }
    this.typingNotices
      .pipe(throttleTime(TYPING_PAUSE_MS), takeUntilDestroyed())
      .subscribe((chatId) => void this.chats.postUserTyping(chatId).catch(() => undefined));
    inject(ServiceBus)
      .on('JumpToMessage')
      .pipe(
        filter(({ chatId }) => this.context.isPrimary && chatId === this.chatId()),
        takeUntilDestroyed(),
      )
      .subscribe(({ chatId }) => this.scroll.startJump(chatId));
  }

  protected override initializePageData(): void {
    const id = this.isChannelMode() ? this.view.channelId() : this.view.threadId();
    if (id) {
      void this.chats.loadChannel(id);
    }
  }

  protected submit(text: string): void {
    const chatId = this.chatId();
    if (chatId) {
      void this.sending.send(chatId, text);
    } else if (this.isCreating() && this.parentChannelId()) {
      void this.sending.createThread(
        this.parentChannelId(),
        this.parentMessageId(),
        this.newThreadName(),
        text,
      );
    }
  }

  /** Only what a person types comes here: a draft that is loaded is no news to anybody. */
  protected textChanged(text: string): void {
    const [key, chatId] = [this.draftKey(), this.chatId()];
    if (!key || text === this.chats.getDraft(key)) {
      return;
    }
    this.chats.saveDraft(key, text);
    if (chatId && text) {
      this.typingNotices.next(chatId);
    }
  }

  protected goToCreatedThread(): void {
    const thread = this.createdThread();
    const text = this.composer()?.getSerializedContent();
    if (thread) {
      if (text) {
        this.chats.saveDraft(thread.id, text);
      }
      this.context.openThread(thread.id);
    }
  }

  protected async join(): Promise<void> {
    const chatId = this.chatId();
    if (chatId) {
      // A toast tells of a failure.
      await this.chats.joinChannel(chatId).catch(() => undefined);
    }
  }

  protected goToUnreadAbove(): void {
    this.list()?.scrollToFirstUnread();
  }

  protected goToUnreadBelow(): void {
    this.list()?.scrollToLastSeen();
  }

  /** The view moves on to another chat, or to the start of a thread. */
  private showConversation(draftKey: string, chatId: string | undefined): void {
    untracked(() => {
      this.sending.reply.set(undefined);
      this.editingMessageId.set(undefined);
      this.composer()?.setSerializedContent(draftKey ? this.chats.getDraft(draftKey) : '');
      this.focusComposer();
      if (!chatId) {
        this.scroll.scrollToBottom();
        return;
      }
      const chat = this.chats.channelMap().get(chatId);
      const isTargeted = this.context.messageTarget()?.chatId === chatId;
      if (chat?.isLoadingParticularMessage && !isTargeted) {
        this.scroll.startJump(chatId);
      } else if (!isTargeted) {
        this.scroll.scrollToBottom();
      }
      if (this.context.isPrimary && this.isChannelMode()) {
        this.chats.setCurrentSpace(chat?.spaceId);
        this.chats.setLastChannelId(chatId);
      }
      void this.chats.initialzeChannelState(chatId);
    });
  }

  private loadMembers(): void {
    const chat = this.chat();
    const ids = (chat?.memberships ?? [])
      .filter(({ endedDateTime }) => !endedDateTime)
      .map(({ user }) => user.id);
    untracked(() => {
      if (ids.length > 0) {
        void this.users.loadUsersByIds(ids);
        this.presence.loadUserPresences(ids);
        void this.chats.loadSpace(chat?.spaceId);
      }
    });
  }

  /** In the main view the address does all of this. */
  private followEmbeddingScreen(): void {
    const ids = [this.context.channelId(), this.context.threadId()];
    const [target, chatId] = [this.context.messageTarget(), this.chatId()];
    untracked(() => {
      ids.filter((id) => id !== undefined).forEach((id) => void this.chats.loadChannel(id));
      if (target && target.chatId === chatId && target.token !== this.handledTarget) {
        this.handledTarget = target.token;
        this.scroll.jumpToTarget(target);
      }
    });
  }

  /** Not under an open dialog or menu. */
  private focusComposer(): void {
    setTimeout(() => {
      if (!document.activeElement?.closest('.cdk-overlay-container')) {
        this.composer()?.setFocus();
      }
    }, FOCUS_DELAY_MS);
  }
}
