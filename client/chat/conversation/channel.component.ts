import { InputModalityDetector } from '@angular/cdk/a11y';
import {
  Component,
  DestroyRef,
  ElementRef,
  EnvironmentInjector,
  afterEveryRender,
  afterNextRender,
  afterRenderEffect,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { ActivatedRoute, RouterOutlet } from '@angular/router';

import { BasePageComponent } from '@client/core/facade/base-page.component';
import { Features } from '@client/core/features/features';
import { FirstScreen } from '@client/core/first-screen/first-screen';
import { keepPageTitle } from '@client/core/router-state/keep-page-title';
import { PageTitleUtils } from '@client/core/router-state/page-title-utils';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { PerfLogger } from '@client/core/logging/perf-logger';
import { BusyIds } from '@client/core/utils/async/busy-ids';
import { isSameList } from '@client/core/utils/is-same-list';
import { HalvioOnlineUserFacade } from '@client/orgs/presence/halvio-online-user.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ClearOfCardsDirective } from '@client/ui-kit/alerts/clear-of-cards.directive';
import { AsideComponent } from '@client/ui-kit/aside/aside.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { LoadedComponentComponent } from '@client/ui-kit/commands/loaded-component.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { ArrowSmall_Down, ArrowSmall_Up } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';
import { AutoScrollDirective } from '@client/ui-kit/scroll/auto-scroll.directive';
import { ScrollBarRoomDirective } from '@client/ui-kit/scroll/scroll-bar-room.directive';
import { ScrollIsNearEdgeDirective } from '@client/ui-kit/scroll/scroll-is-near-edge.directive';
import { ChatMessage } from '@common/protocol/chat-records';

import { TiptapMessageInputComponent } from '../composer/tiptap-message-input.component';
import { ChannelContext } from '../screen-state/conversation/channel-context';
import { provideChannelContext } from '../screen-state/conversation/provide-channel-context';
import { ViewState } from '../screen-state/conversation/view-state';
import { ReplyContext } from '../screen-state/drafts/reply-context';
import { HalvioDataState } from '../screen-state/halvio-data-state';
import { DndQuestion } from '../snoozed/dnd-question';
import { HalvioFacade } from '../store/halvio-facade';
import { ChannelHeaderComponent } from './header/channel-header.component';
import { ChannelWelcomeComponent } from './header/channel-welcome.component';
import { MessageKeys } from './keys/message-keys';
import { MessageListComponent } from './list/message-list.component';
import { MessageSkeletonComponent } from './list/message-skeleton.component';
import { NewLine } from './list/reading/new-line';
import './panels/panel';
import { HistoryPaging } from './scroll/history-paging';
import { JumpScroller } from './scroll/jump-scroller';
import { ReadingPlace } from './scroll/reading-place';
import { ThreadHeaderComponent } from './threads/thread-header.component';
import { ThreadWelcomeComponent } from './threads/thread-welcome.component';
import { UnsavedEdits } from './message/edit/unsaved-edits';
import { announceNewMessages } from './view/announce-new-messages';
import { giveWayToJumps } from './view/give-way-to-jumps';
import { ComposerSetting } from './view/composer-setting';
import { typingText, unreadLabelOf } from './view/conversation-texts';
import { DraftKeeper } from './view/draft-keeper';
import { Enclosing } from './view/enclosing';
import { Sending } from './view/sending';
import { ShownConversation } from './view/shown-conversation';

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
    ClearOfCardsDirective,
    FadeComponent,
    LoadedComponentComponent,
    LoaderComponent,
    MessageListComponent,
    MessageSkeletonComponent,
    RouterOutlet,
    ScrollBarRoomDirective,
    ScrollIsNearEdgeDirective,
    ThreadHeaderComponent,
    ThreadWelcomeComponent,
    TiptapMessageInputComponent,
  ],
  templateUrl: './channel.component.html',
  styleUrl: './channel.component.scss',
  providers: [provideChannelContext(), ShownConversation],
  host: {
    '(document:focusin)': 'followFocus($event)',
    '(keydown.tab)': 'list()?.narrowTab($event)',
    '(keydown.shift.tab)': 'list()?.narrowTab($event)',
  },
})
export class ChannelComponent extends BasePageComponent {
  protected readonly context = inject(ChannelContext);
  protected readonly view = inject(ViewState);
  protected readonly shown = inject(ShownConversation);
  protected readonly chats = inject(HalvioDataState);
  protected readonly store = inject(HalvioFacade);
  private readonly auth = inject(AuthFacade);
  private readonly users = inject(UsersFacade);
  private readonly presence = inject(HalvioOnlineUserFacade);
  private readonly perf = inject(PerfLogger);
  private readonly firstScreen = inject(FirstScreen);
  private readonly snoozed = inject(DndQuestion);
  private readonly edits = inject(UnsavedEdits);
  private readonly page = inject(EnvironmentInjector);

  protected readonly icons = { ArrowSmall_Down, ArrowSmall_Up };

  private readonly composer = viewChild(TiptapMessageInputComponent);
  protected readonly list = viewChild(MessageListComponent);
  private readonly scrollBox = viewChild('scrollBox', { read: ElementRef<HTMLElement> });
  private readonly follower = viewChild(AutoScrollDirective);

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * The conversations and panels that have had the focus, the last one first. Others may be beside this: a thread, or the
   * split view.
   */
  private used: readonly Element[] = [];
  /** The element in them that has had the focus last. */
  private focused: Element | undefined;
  private readonly input = inject(InputModalityDetector);
  private readonly hasDialog = inject(DialogService).isAnyShown;

  protected readonly sending = new Sending();
  protected readonly newLine = new NewLine(() => this.follower()?.isLocked() ?? false);
  protected readonly drafts = new DraftKeeper(this.composer);
  protected readonly enclosing = new Enclosing(
    computed(() => (this.view.canPostInCurrentChannelOrThread() ? this.sending.draft() : undefined)),
  );
  protected readonly setting = new ComposerSetting(this.sending.reply);
  protected readonly place = new ReadingPlace(this.scrollBox, this.follower);
  protected readonly paging = new HistoryPaging(this.scrollBox, this.follower);
  protected readonly jump = new JumpScroller(this.paging, {
    rowOf: (messageId) => this.list()?.rowOf(messageId),
    scrollToMessageId: (messageId) => this.list()?.scrollToMessageId(messageId) ?? false,
  });

  protected readonly typing = computed(() => {
    const ids = this.shown.isChannelMode()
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
  /** The thread that somebody else has started on the same message meanwhile. */
  protected readonly createdThread = computed(() =>
    this.shown.isCreatingThread()
      ? this.chats
          .channels()
          .find(
            ({ parentChannelId, parentMessageId, createdByUserId }) =>
              parentMessageId === this.shown.parentMessageId() &&
              parentChannelId === this.shown.parentChannelId() &&
              createdByUserId !== this.auth.currentUserId(),
          )
      : undefined,
  );

  /** Editing ends when the message is gone. An empty list is only being filled anew and ends nothing. */
  protected readonly editingMessageId = linkedSignal<readonly ChatMessage[], string | undefined>({
    source: this.shown.messages,
    computation: (messages, before) => {
      const id = before?.value;
      const isFilled = messages.length > 0 || this.shown.loadedAllMessages();
      return isFilled && !messages.some((message) => message.id === id) ? undefined : id;
    },
  });
  protected readonly newThreadName = signal('');
  /** Channels that the person has asked to join. */
  protected readonly joining = new BusyIds();
  protected readonly unreadAbove = signal<number | 'unknown'>(0);
  protected readonly unreadBelow = signal(0);
  protected readonly aboveLabel = unreadLabelOf(this.unreadAbove);
  protected readonly belowLabel = unreadLabelOf(this.unreadBelow);
  protected readonly sidebarIsCollapsed = signal(inject(ActivatedRoute).snapshot.children.length === 0);
  protected readonly sidebarIsFloating = signal(false);
  protected readonly hasSidePanel = computed(() =>
    this.context.isPrimary ? !this.sidebarIsCollapsed() : this.context.activePanel() !== null,
  );
  protected readonly keys = new MessageKeys({
    composer: this.composer,
    draft: this.sending.draft,
    list: this.list,
    editingMessageId: this.editingMessageId,
  });
  private readonly panels = inject(Features).at('panels');
  /** The side panel of a conversation inside another screen. In the main view the router shows it. */
  protected readonly panel = computed(() =>
    this.panels().find(({ path }) => path === this.context.activePanel()),
  );
  protected readonly isObscured = this.view.isObscured;

  private readonly spaceId = computed(() => this.shown.chat()?.spaceId);
  /**
   * Stays the same list until somebody joins or leaves. Otherwise each change of one person would count as a change of
   * all, who may be thousands.
   */
  private readonly memberIds = computed(
    () =>
      (this.shown.chat()?.memberships ?? [])
        .filter(({ endedDateTime }) => !endedDateTime)
        .map(({ user }) => user.id),
    { equal: isSameList },
  );

  constructor() {
    super();
    effect(() => this.initializePageData());
    effect(() => this.perf.track('[Channel] effect channelId changed', () => this.startConversation()));
    // This effect belongs to the application and not to the view, whose effects wait until everything before it is
    // drawn, above all the channel list.
    const loading = effect(() => this.loadMessages(), {
      injector: this.page,
      manualCleanup: true,
    });
    inject(DestroyRef).onDestroy(() => loading.destroy());
    effect(() => this.loadMembers());
    afterRenderEffect(() => {
      const hasMessages = this.shown.messages().length > 0 || this.shown.loadedAllMessages();
      if (hasMessages || this.setting.canJoin()) {
        this.firstScreen.drawn();
      }
    });
    announceNewMessages();
    giveWayToJumps(this.sidebarIsFloating);
    // When a panel, jump, menu or dialog ends, the button that was pressed may be gone: then the focus returns to
    // the composer.
    for (const isAway of [this.hasSidePanel, this.jump.isUnderWay, this.keys.hasMenu, this.hasDialog]) {
      effect((onCleanup) => {
        if (isAway()) {
          onCleanup(() => setTimeout(() => this.focusComposerIfLost()));
        }
      });
    }
    // The same goes for buttons that disappear once they have done their work, such as that of a reaction.
    afterEveryRender({
      read: () => {
        if (this.focused?.isConnected === false) {
          this.focused = undefined;
          setTimeout(() => this.focusComposerIfLost());
        }
      },
    });
    if (this.context.isPrimary) {
      keepPageTitle(() => this.pageTitle());
    }
  }

  /**
   * Loads chats that the person's list doesn't have: a thread, or a channel that they only look at. While the list is on
   * its way, it may bring the channel.
   */
  protected override initializePageData(): void {
    const isListed = this.chats.listsStatus() === 'loading';
    [isListed ? undefined : this.context.channelId(), this.context.threadId()]
      .filter((id) => id !== undefined)
      .forEach((id) => untracked(() => void this.chats.loadChannel(id)));
  }

  /** Notes at once what is sent and where: the person may be asked something first, and go on meanwhile. */
  protected submit(text: string): void {
    const [chat, channel, meant] = [
      this.shown.chat(),
      this.shown.parentChannel(),
      this.sending.draft()?.content(),
    ];
    if (chat) {
      this.snoozed.resolveDndDecision(text, chat, false, (isForced) => {
        void this.sending.send(chat.id, text, { isForced, meant });
        if (this.shown.chatId() === chat.id) {
          this.keys.expectSent();
          this.newLine.clear();
          this.place.toNewest();
        }
        this.drafts.showDraft();
      });
    } else if (this.shown.isCreatingThread() && channel) {
      const thread = {
        name: this.newThreadName(),
        parentChannelId: channel.id,
        parentMessageId: this.shown.parentMessageId(),
      };
      this.snoozed.resolveDndDecision(text, channel, true, (isForced) => {
        void this.sending.createThread(thread, text, { isForced, meant });
        this.drafts.showDraft();
      });
    }
  }

  /** Threads are joined with their channel. */
  protected join(channelId: string): void {
    if (!this.joining.has(channelId)) {
      // A toast tells of a failure.
      this.joining.during([channelId], () => this.chats.joinChannel(channelId)).catch(() => undefined);
    }
  }

  protected answer(reply: ReplyContext): void {
    this.sending.answer(reply);
    this.focusComposer();
  }

  protected dismiss(message: ChatMessage): void {
    this.view.dismissEphemeralMessage(message);
    this.keys.goToComposer();
  }

  protected async jumpToLatest(chatId: string): Promise<void> {
    this.keys.goToComposer();
    const reloaded = this.store.reloadChannelFromLatest(chatId);
    const generation = this.shown.generation();
    await reloaded;
    // The person may have gone on to another message or chat.
    if (this.shown.chatId() === chatId && this.shown.generation() === generation) {
      this.place.toNewest();
    }
  }

  /** Runs when the view has moved on to another chat, or to the start of a thread. */
  private startConversation(): void {
    const [draftKey, chatId] = [this.shown.draftKey(), this.shown.chatId()];
    untracked(() => {
      // An edit that was begun in this chat goes on, unless the person has come for another message.
      const isLed = !chatId || this.jump.leads(chatId);
      this.editingMessageId.set(isLed ? undefined : this.edits.begunIn(chatId));
      if (!draftKey) {
        return;
      }
      // A reply is dropped when nothing has been written for it yet.
      if (this.sending.draft()?.isEmpty) {
        this.sending.answer(undefined);
      }
      this.focusComposer();
      if (!chatId || !isLed) {
        this.place.toNewest();
      }
      if (chatId && this.context.isPrimary && this.shown.isChannelMode()) {
        this.chats.setCurrentSpace(this.shown.chat()?.spaceId);
        this.chats.setLastChannelId(chatId);
        if (this.store.isHidden(chatId)) {
          this.store.showAgain(chatId);
        }
      }
    });
  }

  /** Runs again when somebody who was only looking at the chat becomes a member. */
  private loadMessages(): void {
    const [chatId, isMember] = [this.shown.chatId(), this.shown.isMember()];
    if (chatId && isMember) {
      untracked(() => void this.chats.initializeChannelState(chatId));
    }
  }

  private loadMembers(): void {
    const ids = this.memberIds();
    const spaceId = this.spaceId();
    untracked(() => {
      if (ids.length > 0) {
        this.users.loadUsersByIds(ids);
        this.presence.loadUserPresences(ids);
        void this.chats.loadSpace(spaceId);
      }
    });
  }

  private pageTitle(): string | undefined {
    const [chat, parent] = [this.shown.chat(), this.shown.parentChannel()];
    if (this.shown.isCreatingThread()) {
      return parent && PageTitleUtils.nameThreadCreatePage(parent.name);
    }
    return chat && (parent ? PageTitleUtils.nameThreadPage(parent.name, chat.name) : chat.name);
  }

  protected followFocus(event: Event): void {
    const target = event.target as Element;
    const part = target.closest('halvio-channel, .side-panel');
    if (part) {
      this.used = [part, ...this.used.filter((one) => one !== part && one.isConnected)];
      this.focused = target;
    }
  }

  /** Leaves the focus alone after a touch, since the composer would bring up the keyboard of the screen. */
  private focusComposerIfLost(): void {
    const lastUsed = this.used.find((one) => one.isConnected) ?? this.host;
    const isLost = document.activeElement === document.body && this.input.mostRecentModality !== 'touch';
    if (isLost && lastUsed === this.host && !this.hasDialog()) {
      this.composer()?.setFocus(true);
    }
  }

  /**
   * In the same render that shows the chat: a moment later the person may have gone on elsewhere. For the page, the views
   * do so in the order in which they ask, so that a thread gets the focus that opens together with its channel.
   */
  private focusComposer(): void {
    afterNextRender(() => this.composer()?.takeFocus(), { injector: this.page });
  }
}
