import { Service, Signal, computed, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { newDirectMessage } from '@client/core/api/chat/chats-api';
import { ServiceBus } from '@client/core/bus/service-bus';
import { LoggerService } from '@client/core/logging/logger.service';
import { RouterStore } from '@client/core/router-state/router.store';
import { ServerEvents } from '@client/core/socket/server-events';
import { painted } from '@client/core/utils/async/painted';
import { sortBy } from '@client/core/utils/sorting';
import '@client/orgs/account-settings-events';
import { PersonSettingsFacade } from '@client/orgs/person-settings/person-settings.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ChatTypes, ConversationKind, RequestStatus } from '@common/protocol/chat-enums';
import { ChatMessage, ChatSection, HalvioUserSettings, InternalChat } from '@common/protocol/chat-records';
import { PersonSettings } from '@common/protocol/people-records';

import { membershipOf } from '../store/members/members';
import { ChannelPageRequest } from '../store/messages/history/message-loader';
import { PAGE_SIZE } from '../store/messages/history/message-cache';
import './call-settings-events';
import { CallUserSettings } from './call-settings-events';
import { ChatLists } from './chat-lists';
import { ConversationSignals } from './conversation/conversation-signals';
import { LastChannel } from './last-channel';
import { MessageHeights, getMessageCacheId } from './message-heights';
import { ChatAddresses } from './navigation/chat-addresses';
import { ChatNavigation } from './navigation/chat-navigation';
import { ClosedChats } from './navigation/closed-chats';
import { Leaving } from './navigation/leaving';
import { PushedNotifications } from './navigation/pushed-notifications';
import { StoreFollower } from './navigation/store-follower';
import { OwnConnections } from './own-connections';
import { CurrentSpace } from './spaces/current-space';
import { defaultChannel } from './spaces/default-channel';
import { SpaceViews } from './spaces/space-views';
import { SplitChannelFacade } from './split-channel.facade';

/** A thread to be started on a message. */
export interface ThreadStart {
  readonly parentChannelId: string;
  readonly parentMessageId: string;
  readonly name: string;
  /** Missing when files have to follow into the thread first. */
  readonly initialMessage?: Pick<ChatMessage, 'body'>;
  readonly forceMessageNotification?: boolean;
}

/**
 * The chats as screens show them: what the address names, the person's spaces and what waits in them, and the
 * ways from chat to chat. What people do with them goes to `HalvioFacade`. `currentChannel` and the like are of the
 * address here; a conversation view reads those of its own `ViewState`.
 */
@Service()
export class HalvioDataState extends ConversationSignals {
  private readonly bus = inject(ServiceBus);
  private readonly logger = inject(LoggerService);
  private readonly route = inject(RouterStore).state;
  private readonly routeParams = this.route.params;
  private readonly addresses = inject(ChatAddresses);
  private readonly persons = inject(PersonSettingsFacade);
  private readonly users = inject(UsersFacade);
  private readonly split = inject(SplitChannelFacade);

  readonly currentChannelId = this.routeParam('channelId');
  readonly currentThreadId = this.routeParam('threadId');
  readonly parentChannelId = this.routeParam('parentChannelId');
  readonly messageId = this.routeParam('messageId');
  protected override readonly shownChannelId = computed(() => this.currentChannelId() ?? '');
  protected override readonly shownThreadId = computed(() => this.currentThreadId() ?? '');
  /**
   * Whether the main view shows the chats that the address names. Other pages name chats, too, and show and close them
   * themselves.
   */
  private readonly isInMainView = computed(() =>
    this.route.url().startsWith(this.addresses.path(this.currentChannelId() ?? '')),
  );
  private readonly shown = {
    channelId: computed(() => (this.isInMainView() ? this.currentChannelId() : undefined)),
    threadId: computed(() => (this.isInMainView() ? this.currentThreadId() : undefined)),
  };
  /** The chat of the main view, also while one of its threads or panels is open. */
  readonly openChannelId = this.shown.channelId;

  readonly channels = this.store.channels;
  readonly channelMap = this.store.channelMap;
  readonly loadingChannels = this.store.channelsLoading;
  readonly hasLoadedChannels = this.store.hasLoadedChannels;
  readonly isInitializing = this.store.initializing;
  readonly listsStatus = this.store.listsStatus;
  readonly loadingAvailableChannels = this.store.loadingAvailableChannels;
  readonly availableChannelsStatus = this.store.availableChannelsStatus;
  readonly sectionMap = this.store.sectionMap;
  readonly referencedMessageMap = this.store.referenceMessageMap;
  readonly allThreadSummaries = this.store.allThreadSummaries;
  readonly unreadsMap = this.store.unreadsMap;
  readonly childUnreadsMap = this.store.childUnreadsMap;
  readonly hasUnreads = this.store.hasUnreads;
  readonly externalUnreadMap = this.store.externalUnreadMap;
  readonly spaceIcons = this.store.spaceIcons;
  readonly globalNotificationSettings = this.store.globalNotificationSettings;
  readonly isRemovingChannelNotificationOverrides = this.store.isRemovingChannelNotificationOverrides;
  readonly globalHalvioUserSettings = this.store.globalHalvioUserSettings;
  readonly orgHalvioUserSettings = this.store.orgHalvioUserSettings;
  readonly personSettings = this.persons.personSettings;
  readonly zibUserId = this.orgs.zibUserId;
  readonly halvioRequests = computed(() =>
    this.store.halvioRequests().filter(({ status }) => status === RequestStatus.Pending),
  );

  private readonly connections = new OwnConnections();
  readonly myExternalConnections = this.connections.list;
  readonly canSendDMs = this.connections.canSendDMs;
  readonly mayOpenDMs = this.connections.mayOpenDMs;
  readonly canUploadFiles = this.connections.canUploadFiles;

  private readonly lists = new ChatLists();
  readonly availablePublicChannels = this.lists.availablePublicChannels;
  readonly mentionableChannels = this.lists.mentionableChannels;
  readonly channelDisplayUserMap = this.lists.channelDisplayUserMap;
  readonly zibDMChannelMap = this.lists.zibDMChannelMap;

  private readonly spaceViews = new SpaceViews(this.canSendDMs);
  readonly spaces = this.spaceViews.spaces;
  readonly spaceMap = this.spaceViews.spaceMap;
  readonly unreadMessagesCount = this.spaceViews.unreadMessagesCount;
  readonly unreadMentionsCount = this.spaceViews.unreadMentionsCount;

  private readonly space = new CurrentSpace();
  readonly currentSpaceId = this.space.id;
  readonly setCurrentSpace = this.space.set;
  readonly currentSpace = computed(() => this.spaceMap().get(this.currentSpaceId() ?? ''));

  private readonly lastChannel = new LastChannel();
  readonly lastChannelId = this.lastChannel.id;
  readonly getLastChannelId = this.lastChannel.remembered;
  readonly setLastChannelId = this.lastChannel.set;
  readonly removeLastChannelId = this.lastChannel.forget;
  readonly initialChannel = computed(() =>
    defaultChannel(this.spaces(), this.channelMap().get(this.lastChannel.remembered()), this.mayOpenDMs()),
  );

  private readonly heights = new MessageHeights();
  readonly getMessageCacheId = getMessageCacheId;
  readonly getCachedMessageHeight = this.heights.get;
  readonly setCachedMessageHeight = this.heights.set;

  private readonly navigation = new ChatNavigation(this.shown, this.lastChannel, this.initialChannel);
  readonly goToDefaultChannel = this.navigation.goToDefaultChannel;
  readonly navigateToMessage = this.navigation.navigateToMessage;
  readonly jumpToMessageInChat = this.navigation.jumpToMessageInChat;

  private readonly leaving = new Leaving();
  readonly leaveChannel = this.leaving.leaveChannel;
  readonly leaveSpace = this.leaving.leaveSpace;

  private readonly follower = new StoreFollower(
    this.shown,
    this.navigation,
    this.space,
    this.lastChannel,
    this.heights,
  );
  readonly registerChannelDialog = this.follower.channelDialogs.register;
  readonly registerSpaceDialog = this.follower.spaceDialogs.register;

  private readonly pushes = new PushedNotifications();
  readonly handleCallRingingPushNotification = this.pushes.handleCallRingingPushNotification;

  readonly getDraft = this.drafts.getMessageDraft;
  readonly getAttachmentsDraft = this.drafts.getAttachmentsDraft;
  readonly saveDraft = this.drafts.saveDraft;
  readonly saveAttachmentsDraft = this.drafts.saveAttachmentsDraft;
  readonly saveReplyDraft = this.drafts.saveReplyDraft;

  readonly postMessage = this.store.postMessage;
  readonly hasArrived = this.store.hasArrived;
  readonly newestKnownTime = this.store.newestKnownTime;
  readonly postUserTyping = this.store.postUserTyping;
  readonly loadCallSessionsForMessages = this.store.loadCallSessionsForMessages;
  readonly completeMessageJump = this.store.completeMessageJump;
  readonly setQuickScrollTarget = this.store.setQuickScrollTarget;
  readonly setLastReadTimestamp = this.store.setLastReadTimestamp;

  constructor() {
    super();
    new ClosedChats();
    effect(() => {
      if (this.users.currentUser() && !this.canSendDMs() && this.currentChannelType() === ChatTypes.Direct) {
        this.logger.warn(
          '[HalvioDataState] Current channel is a DM, but user cannot send DMs. Redirecting to first available channel.',
        );
        untracked(this.goToDefaultChannel);
      }
    });
    effect(() => {
      const { callUserSettings } = this.globalHalvioUserSettings();
      if (callUserSettings) {
        untracked(() => this.bus.publish('UserSettingsChanged', callUserSettings));
      }
    });
    this.followBus();
  }

  /** Called each time a view shows a chat. */
  async initializeChannelState(chatId: string): Promise<void> {
    this.logger.debug(`[HalvioDataState] Initializing channel state for ${chatId}`);
    const chat = this.channelMap().get(chatId);
    if (!membershipOf(chat?.memberships, this.auth.currentUserId())) {
      // Somebody who isn't a member may not read the channel.
      return;
    }
    const messages = chat?.isLoadingParticularMessage ? undefined : this.loadNewest(chatId);
    void this.renewDetails(chatId);
    await messages;
  }

  /** Messages that are there already show first: these requests would hold them up. */
  private async renewDetails(chatId: string): Promise<void> {
    if (this.store.channelSignalState(chatId)().messages.entities.length > 0) {
      await painted();
    }
    if (this.channelMap().has(chatId)) {
      void this.store.getChannelNotificationSettings(chatId);
      void this.store.loadThreadsForChannel(chatId);
    }
  }

  /** Loads a page of messages, but only for a chat that is on screen and that the person may read. */
  async loadMessages(page: ChannelPageRequest): Promise<void> {
    const { channelId } = page;
    const isShown = [
      this.currentChannelId(),
      this.currentThreadId(),
      this.split.channelId(),
      this.split.threadId(),
      ...this.store.shownChatIds(),
    ].includes(channelId);
    const chat = this.channelMap().get(channelId);
    if (channelId && isShown && membershipOf(chat?.memberships, this.auth.currentUserId())) {
      await this.store.loadMessagesForChannel(page);
    }
  }

  async loadChannel(chatId: string): Promise<void> {
    this.logger.debug(`[HalvioDataState] Loading channel ${chatId}`);
    await this.store.loadChannel(chatId);
  }

  async loadSpace(spaceId: string | undefined): Promise<void> {
    if (spaceId) {
      await this.store.loadSpace(spaceId);
    }
  }

  async loadReferenceMessage(
    messageId: string | undefined,
    channelId: string | undefined,
    spaceId?: string,
    chatType?: ChatTypes,
  ): Promise<void> {
    if (messageId && channelId) {
      await this.store.loadReferencedMessageById({ messageId, channelId, spaceId, chatType });
    }
  }

  /** Joins the channel and loads its messages if it is on screen. */
  async joinChannel(chatId: string): Promise<void> {
    await this.store.joinChannel(chatId);
    if (this.currentChannelId() === chatId) {
      await this.loadNewest(chatId);
    }
  }

  /** Resolves to the new thread's id when the thread is in the store. */
  createThread(thread: ThreadStart, isSentAgain?: boolean): Promise<string | undefined> {
    return this.store.createThread({ type: ChatTypes.Thread, channelColor: 0, ...thread }, isSentAgain);
  }

  async hideDirectChat(chat: InternalChat): Promise<void> {
    const wasLast = this.getLastChannelId() === chat.id;
    if (wasLast) {
      this.removeLastChannelId();
    }
    try {
      await this.store.hideDirectMessage(chat);
    } catch (error) {
      if (wasLast) {
        this.setLastChannelId(chat.id);
      }
      throw error;
    }
  }

  createSection(name: string, type: ConversationKind): Promise<string | undefined> {
    return this.store.createSection(name, type, this.currentSpace()?.id);
  }

  rawSectionsFor(type: ConversationKind, spaceId?: string | null): readonly ChatSection[] {
    const sections = this.store
      .sections()
      .filter((section) => section.type === type && (section.spaceId ?? '') === (spaceId ?? ''));
    return sortBy(sections, 'displayOrder', false);
  }

  /** A toast tells of a failure. */
  async reorderHalvio(halvioOrder: HalvioUserSettings['halvioOrder']): Promise<void> {
    await this.store.patchHalvioUserSettings({ halvioOrder }).catch(() => undefined);
  }

  updateCallSettings(callUserSettings: CallUserSettings): Promise<void> {
    return this.store.updateGlobalHalvioUserSettings({
      ...this.globalHalvioUserSettings(),
      callUserSettings,
    });
  }

  updatePersonSettings(changes: PersonSettings, successMessage: string): Promise<void> {
    return this.persons.updatePersonSettings(changes, successMessage);
  }

  channelNotificationSettings(chatId: string) {
    return this.store.channelSignalState(chatId)().channelNotificationsSettings;
  }

  channelUsersTyping(chatId: string): Signal<readonly string[]> {
    return computed(() => this.store.channelSignalState(chatId)().usersTyping);
  }

  hasNewerMessagesToLoad(chatId: string): Signal<boolean> {
    return computed(() => this.store.channelSignalState(chatId)().hasNewerMessagesToLoad);
  }

  /** Whether a page is on its way that replaces messages from before a gap in the connection. */
  isRenewing(chatId: string): Signal<boolean> {
    return computed(() => {
      const { isOutdated, pagesInFlight } = this.store.channelSignalState(chatId)();
      return isOutdated && pagesInFlight > 0;
    });
  }

  /** Loads the newest messages, also when an earlier jump had led elsewhere in the chat. */
  private loadNewest(chatId: string): Promise<void> {
    return this.store.channelSignalState(chatId)().hasNewerMessagesToLoad
      ? this.store.reloadChannelFromLatest(chatId)
      : this.store.loadMessagesForChannel({ channelId: chatId, request: { items: PAGE_SIZE } });
  }

  private followBus(): void {
    const on = <Name extends Parameters<ServiceBus['on']>[0]>(name: Name) =>
      this.bus.on(name).pipe(takeUntilDestroyed());
    inject(ServerEvents).on({ PushNotification: (push, uuid) => this.pushes.handle({ ...push, uuid }) });
    // Failures of these calls are reported by toasts.
    on('CallUserSettingsUpdated').subscribe((settings) => {
      this.updateCallSettings(settings).catch(() => undefined);
    });
    on('PersonSettingsUpdated').subscribe((changes) => {
      this.updatePersonSettings(changes, 'Person settings updated successfully.').catch(() => undefined);
    });
    on('SendDM').subscribe((userId) => {
      if (userId) {
        this.store.createChannel(newDirectMessage([userId])).catch(() => undefined);
      }
    });
  }

  private routeParam(name: string): Signal<string | undefined> {
    return computed(() => this.routeParams()[name] as string | undefined);
  }
}
