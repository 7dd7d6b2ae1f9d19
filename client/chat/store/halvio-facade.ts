import { Service, computed, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { LoggerService } from '@client/core/logging/logger.service';
import { ReducedMotionFacade } from '@client/core/motion/reduced-motion.facade';
import { ServerEvents } from '@client/core/socket/server-events';
import { debounceByKey } from '@client/core/utils/async/stream-operators';
import '@client/orgs/account-settings-events';
import '@client/orgs/org/org-bus-events';
import { PersonSettingsFacade } from '@client/orgs/person-settings/person-settings.facade';
import { ThemeService } from '@client/ui-kit/theme/theme.service';
import { Permission } from '@common/protocol/permission';

import { Announcements } from './announcements/announcements';
import { CallRingers } from './calls/call-ringers';
import { CallSessions } from './calls/call-sessions';
import { CallTraffic } from './calls/call-traffic';
import { ChatStore } from './chat-store';
import { ChatChanges } from './chats/chat-changes';
import { ChatCommands } from './chats/chat-commands';
import { ChatLoader } from './chats/chat-loader';
import { DirectMessageNames } from './chats/direct-message-names';
import { LeftChats } from './chats/left-chats';
import { ConnectionGaps } from './connection-gaps';
import { HalvioFacadeEvents } from './halvio-facade-events';
import { HalvioFacadeState, initialFacadeState } from './halvio-facade-state';
import { MemberCommands } from './members/member-commands';
import { changePerson } from './members/person-changes';
import { RoleRequests } from './members/role-requests';
import { EphemeralMessages } from './messages/history/ephemeral-messages';
import { superseded } from './messages/history/message-cache';
import { MessageCommands } from './messages/message-commands';
import { MessageCopies } from './messages/message-copies';
import { MessageLoader } from './messages/history/message-loader';
import { MessageTraffic } from './messages/message-traffic';
import { PinnedMessages } from './messages/pinned-messages';
import { ReferenceMessages } from './messages/reference-messages';
import { ThreadSummaries } from './messages/thread-summaries';
import { Typing } from './messages/typing';
import { UploadReports } from './messages/files/upload-reports';
import { LeftNavigation } from './navigation/left-navigation';
import { OpenConversations } from './open-conversations';
import { isUnread, unreadInThreads } from './reading/read-information';
import { ReadMarks } from './reading/read-marks';
import { UnreadCounts } from './reading/unread-counts';
import { PendingSectionChanges } from './sections/pending-changes';
import { Sections } from './sections/sections';
import { GlobalUserSettings } from './settings/global-user-settings';
import { NotificationSettings } from './settings/notification-settings';
import { OrgUserSettings, ThemePersistence } from './settings/org-user-settings';
import { ShownMessage } from './shown-records';
import { SlashCommands } from './slash-commands';
import { SpaceChanges } from './spaces/space-changes';
import { SpaceCommands } from './spaces/space-commands';
import { SpaceIcons } from './spaces/space-icons';

const TYPING_ENDS_MS = 3000;
const GROUP_PAUSE_MS = 1000;
const LONGEST_RINGING_MS = 60_000;

/**
 * The chats of the current org: what is loaded, what everybody does there, and what people can do. Each concern
 * has a class of its own; this is the front that the rest of the client sees.
 */
@Service()
export class HalvioFacade extends BaseFacade<HalvioFacadeState, HalvioFacadeEvents> {
  private readonly auth = inject(AuthFacade);
  private readonly logger = inject(LoggerService);

  readonly state = this.initState(initialFacadeState);

  private readonly names = new DirectMessageNames();
  private readonly store = new ChatStore(this.state, this.generation, this.names.nameOf, (type, payload) =>
    this.raiseEvent(type, payload),
  );

  private readonly openConversations = new OpenConversations();
  private readonly unreadCounts = new UnreadCounts(this.store, this.openConversations);
  private readonly readMarks = new ReadMarks(this.store);
  private readonly threads = new ThreadSummaries(this.store);

  private readonly chatLoader = new ChatLoader(this.store, this.unreadCounts, this.threads);
  private readonly chatChanges = new ChatChanges(
    this.store,
    this.chatLoader,
    this.unreadCounts,
    new LeftChats(this.store, this.openConversations),
  );
  private readonly chatCommands = new ChatCommands(
    this.store,
    this.chatChanges,
    this.chatLoader,
    this.threads,
  );

  private readonly commandsOfApps = new SlashCommands(this.store, this.openConversations);
  private readonly announced = new Announcements(this.store, this.openConversations, this.unreadCounts);
  private readonly callSessions = new CallSessions(this.store);
  private readonly ringers = new CallRingers();
  private readonly callTraffic = new CallTraffic(
    this.store,
    this.callSessions,
    this.ringers,
    this.chatLoader.loadChannel,
  );
  private readonly noteArrived = (messages: readonly ShownMessage[]) => {
    this.announced.loadShownBy(messages);
    this.callSessions.loadCallSessionsForMessages(messages);
  };

  private readonly pins = new PinnedMessages(this.store, this.chatLoader);
  private readonly copies = new MessageCopies(this.store, this.threads, this.pins);
  private readonly uploads = new UploadReports(this.store, this.copies);
  private readonly typing = new Typing(this.store);
  private readonly messageTraffic = new MessageTraffic(
    this.store,
    this.copies,
    this.threads,
    this.pins,
    this.uploads,
    this.typing,
    this.chatChanges,
    this.noteArrived,
  );
  private readonly messageLoader = new MessageLoader(this.store, this.noteArrived, (chatId) => {
    this.chatChanges.archived(chatId);
    // A view leaves the chat only when this request, too, says that it is gone.
    void this.loadChannel(chatId);
  });
  private readonly messageCommands = new MessageCommands(this.store, this.copies, this.messageLoader);
  private readonly references = new ReferenceMessages(this.store, this.noteArrived);
  private readonly ephemeral = new EphemeralMessages(this.store);

  private readonly leftNavigation = new LeftNavigation(
    this.store,
    this.unreadCounts,
    this.openConversations,
    () => {
      this.callTraffic.catchUp();
      // A chat on screen that the list no longer names may be gone: asking for it alone tells.
      this.openConversations.chatIds.forEach((chatId) => void this.loadChannel(chatId));
    },
  );

  private readonly gaps = new ConnectionGaps(
    this.store,
    this.openConversations,
    this.messageLoader,
    this.threads,
    this.pins,
    this.references,
    this.leftNavigation,
    this.chatLoader,
  );

  private readonly spaceChanges = new SpaceChanges(
    this.store,
    this.chatChanges,
    this.chatLoader,
    this.unreadCounts,
  );
  private readonly spaceCommands = new SpaceCommands(this.store, this.spaceChanges);
  private readonly channelMembers = new MemberCommands(this.store, 'channel', this.chatChanges);
  private readonly spaceMembers = new MemberCommands(this.store, 'space', this.spaceChanges);
  private readonly icons = new SpaceIcons(this.store);
  private readonly sectionChanges = new PendingSectionChanges(this.store);
  private readonly sectionList = new Sections(this.store, this.sectionChanges);

  private readonly requests = new RoleRequests(this.store);
  private readonly notifications = new NotificationSettings(this.store);
  private readonly orgSettings = new OrgUserSettings(this.store);
  private readonly globalSettings = new GlobalUserSettings(this.store);

  readonly spaces = this.state.spaces.entities;
  readonly spaceMap = this.state.spaces.entityMap;
  readonly channels = this.state.channels.entities;
  readonly channelMap = this.state.channels.entityMap;
  readonly pendingChannelIds = this.chatLoader.pendingIds;
  /** Not true while lists that are there already are read again. */
  readonly channelsLoading = computed(() => this.leftNavigation.isLoading() && !this.hasLoadedChannels());
  readonly hasLoadedChannels = this.state.hasLoadedChannels;
  readonly hasLoadedLeftNavData = this.leftNavigation.hasLoaded;
  readonly initializing = this.leftNavigation.initializing;
  readonly listsStatus = this.leftNavigation.status;
  readonly loadingAvailableChannels = computed(() => this.availableChannelsStatus() === 'loading');
  readonly availableChannelsStatus = this.chatLoader.publicChannels.status;
  readonly sections = computed(() => this.sectionChanges.shown().entities);
  readonly sectionMap = computed(() => this.sectionChanges.shown().entityMap);
  readonly sectionsLoading = this.channelsLoading;
  readonly referenceMessages = this.state.referenceMessages.entities;
  readonly referenceMessageMap = this.state.referenceMessages.entityMap;
  readonly spaceIcons = this.state.spaceIcons;
  readonly halvioRequests = this.state.halvioRequests.entities;
  readonly halvioRequestsStatus = this.requests.status;
  readonly announcements = this.state.announcements.entities;
  readonly announcementMap = this.state.announcements.entityMap;
  readonly announcementsStatus = this.announced.status;
  readonly callSessionMap = this.state.callSessions.entityMap;
  readonly inviteRingerParticipantCounts = this.ringers.inviteRingerParticipantCounts;
  readonly slashCommands = this.commandsOfApps.slashCommands;
  readonly channelSlashCommands = this.commandsOfApps.channelSlashCommands;
  readonly globalNotificationSettings = this.state.globalNotificationSettings;
  readonly isRemovingChannelNotificationOverrides = this.state.isRemovingChannelNotificationOverrides;
  readonly globalHalvioUserSettings = this.state.globalHalvioUserSettings;
  readonly orgHalvioUserSettings = this.orgSettings.shown;

  readonly allThreadSummaries = computed(() => [...this.store.threadSummariesByChat().values()].flat());
  readonly externalUnreads = this.state.externalUnreads.entities;
  readonly externalUnreadMap = this.state.externalUnreads.entityMap;
  readonly unreadsMap = this.state.unreads.entityMap;
  readonly childUnreadsMap = computed(() =>
    unreadInThreads(this.state.unreads.entities(), (id) => this.state.mutedChatIds().has(id)),
  );
  readonly hasUnreads = computed(() => this.state.unreads.entities().some(isUnread));

  /** The state of one chat, which stays the same signal for good. */
  readonly channelSignalState = (chatId: string) => this.store.channelState(chatId);
  /** Registers a view that shows conversations, until the returned function is called. */
  readonly openConversation = this.openConversations.open;
  readonly shownChatIds = () => this.openConversations.chatIds;
  readonly isChatSeen = this.openConversations.isSeen;

  readonly initializeLeftNavData = this.leftNavigation.initializeLeftNavData;
  readonly initializeHalvioRequests = this.requests.initializeHalvioRequests;
  readonly loadChannel = this.chatLoader.loadChannel;
  readonly loadAllPublicChannels = this.chatLoader.publicChannels.refresh;
  readonly loadSpace = this.spaceChanges.loadSpace;

  readonly refreshConversation = this.gaps.refreshConversation;
  readonly loadMessagesForChannel = this.messageLoader.loadMessagesForChannel;
  readonly reloadChannelFromLatest = this.messageLoader.reloadChannelFromLatest;
  readonly loadFailedPageAgain = this.messageLoader.loadFailedPageAgain;
  readonly loadPageForMessage = this.messageLoader.loadPageForMessage;
  readonly completeMessageJump = this.messageLoader.completeMessageJump;
  readonly setQuickScrollTarget = this.messageLoader.setQuickScrollTarget;
  readonly clearFlash = this.messageLoader.clearFlash;
  readonly loadThreadsForChannel = this.threads.loadThreadsForChannel;
  readonly isLoadingThreads = this.threads.isLoading;

  readonly postMessage = this.messageCommands.postMessage;
  readonly hasArrived = this.messageCommands.hasArrived;
  readonly newestKnownTime = this.messageCommands.newestKnownTime;
  readonly editMessage = this.messageCommands.editMessage;
  readonly deleteMessage = this.messageCommands.deleteMessage;
  readonly pinMessage = this.messageCommands.pinMessage;
  readonly unpinMessage = this.messageCommands.unpinMessage;
  readonly addReaction = this.messageCommands.addReaction;
  readonly removeReaction = this.messageCommands.removeReaction;
  readonly removeMessageAttachment = this.messageCommands.removeMessageAttachment;
  readonly postUserTyping = this.messageCommands.postUserTyping;
  readonly loadReferencedMessageById = this.references.loadReferencedMessageById;
  readonly loadPinnedMessagesForChannel = this.pins.loadPinnedMessagesForChannel;
  readonly isLoadingPins = this.pins.isLoading;
  readonly hasFailedToLoadPins = this.pins.hasFailed;
  readonly ephemeralMessages = this.ephemeral.of;
  readonly dismissEphemeralMessage = this.ephemeral.dismiss;

  readonly loadSlashCommands = this.commandsOfApps.loadSlashCommands;
  readonly loadChannelSlashCommands = this.commandsOfApps.loadChannelSlashCommands;
  readonly invokeSlashCommand = this.commandsOfApps.invokeSlashCommand;

  readonly loadAnnouncementsIfNeeded = this.announced.loadAnnouncementsIfNeeded;
  readonly loadAllAnnouncements = this.announced.loadAllAnnouncements;
  readonly createAnnouncement = this.announced.createAnnouncement;
  readonly updateAnnouncement = this.announced.updateAnnouncement;
  readonly publishAnnouncement = this.announced.publishAnnouncement;
  readonly deleteAnnouncement = this.announced.deleteAnnouncement;

  readonly loadCallSessionsForMessages = this.callSessions.loadCallSessionsForMessages;
  readonly showCallRinger = this.ringers.showCallRinger;
  readonly showInvitedCallRinger = this.ringers.showInvitedCallRinger;
  readonly playRingtone = this.ringers.playRingtone;
  readonly silenceRinger = this.ringers.silence;

  readonly createChannel = this.chatCommands.createChannel;
  readonly createThread = this.chatCommands.createThread;
  readonly joinChannel = this.chatCommands.joinChannel;
  readonly leaveChannel = this.chatCommands.leaveChannel;
  readonly addMembers = this.channelMembers.add;
  readonly removeUser = this.channelMembers.remove;
  readonly setMembershipRole = this.channelMembers.setRole;
  readonly assignChannelUserGroups = this.channelMembers.assignGroups;
  readonly removeChannelUserGroup = this.channelMembers.removeGroup;
  readonly setChannelUserGroupRole = this.channelMembers.setGroupRole;
  readonly updateChannelDetails = this.chatCommands.updateChannelDetails;
  readonly archiveChat = this.chatCommands.archiveChat;
  readonly hideDirectMessage = this.chatCommands.hideDirectMessage;
  readonly isHidden = (chatId: string): boolean => this.store.isHidden(chatId);
  readonly showAgain = this.chatChanges.showAgain;

  readonly createSpace = this.spaceCommands.createSpace;
  readonly updateSpace = this.spaceCommands.updateSpace;
  readonly archiveSpace = this.spaceCommands.archiveSpace;
  readonly addSpaceMembers = this.spaceMembers.add;
  readonly removeSpaceMember = this.spaceMembers.remove;
  readonly setSpaceMembershipRole = this.spaceMembers.setRole;
  readonly assignSpaceUserGroups = this.spaceMembers.assignGroups;
  readonly removeSpaceUserGroup = this.spaceMembers.removeGroup;
  readonly setSpaceUserGroupRole = this.spaceMembers.setGroupRole;
  readonly createChannelRequest = this.requests.createChannelRequest;
  readonly createSpaceRequest = this.requests.createSpaceRequest;
  readonly approveHalvioRequest = this.requests.approveHalvioRequest;
  readonly denyHalvioRequest = this.requests.denyHalvioRequest;
  readonly getSpaceIcon = this.icons.getSpaceIcon;
  readonly updateSpaceIcon = this.icons.updateSpaceIcon;
  readonly deleteSpaceIcon = this.icons.deleteSpaceIcon;

  readonly createSection = this.sectionList.createSection;
  readonly renameSection = this.sectionList.renameSection;
  readonly updateSectionCollapsed = this.sectionList.updateSectionCollapsed;
  readonly deleteSection = this.sectionList.deleteSection;
  readonly moveChannelBetweenSections = this.sectionList.moveChannelBetweenSections;
  readonly reorderSections = this.sectionList.reorderSections;

  readonly markAllChannelsAsRead = this.readMarks.markAllChannelsAsRead;
  readonly markChannelAsRead = this.readMarks.markChannelAsRead;
  readonly markAllThreadsAsRead = this.readMarks.markAllThreadsAsRead;
  readonly markAsUnread = this.readMarks.markAsUnread;
  readonly setLastReadTimestamp = this.readMarks.setLastReadTimestamp;

  readonly getChannelNotificationSettings = this.notifications.getChannelNotificationSettings;
  readonly channelNotificationsStatus = this.notifications.channelNotificationsStatus;
  readonly updateChannelNotifications = this.notifications.updateChannelNotifications;
  readonly removeChannelNotificationOverrides = this.notifications.removeChannelNotificationOverrides;
  readonly loadGlobalNotificationSettings = this.notifications.loadGlobalNotificationSettings;
  readonly globalNotificationsStatus = this.notifications.globalNotificationsStatus;
  readonly updateGlobalNotificationSettings = this.notifications.updateGlobalNotificationSettings;
  readonly snoozeGlobalNotifications = this.notifications.snoozeGlobalNotifications;
  readonly resumeGlobalNotifications = this.notifications.resumeGlobalNotifications;
  readonly patchHalvioUserSettings = this.orgSettings.patchHalvioUserSettings;
  readonly updateGlobalHalvioUserSettings = this.globalSettings.updateGlobalHalvioUserSettings;

  private readonly mayRead = this.auth.hasPermission(Permission.ReadMyInternalChats);

  constructor() {
    super();
    inject(ThemeService).registerPersistence(new ThemePersistence(this.store, this.orgSettings));
    this.followSocket();
    this.on('UserUpdated', ({ userId, ...news }) => changePerson(this.store, userId, news));
    this.on('IntegrationChanged', () => this.commandsOfApps.appsChanged());
    this.on('AddOrg', this.unreadCounts.getExternalOrgUnreads);
    this.on('RemoveOrg', this.unreadCounts.removeExternalUnreads);

    // Permissions may arrive later than the live connection.
    effect(() => {
      if (this.mayRead()) {
        untracked(() => this.initialize());
      }
    });
    const settings = inject(PersonSettingsFacade);
    const reducedMotion = inject(ReducedMotionFacade);
    effect(() => reducedMotion.setUserSetting(settings.enableReducedMotion() ?? false));
    effect(() => {
      this.names.rules();
      untracked(() => this.store.renameDirectMessages());
    });
  }

  /**
   * Loads the settings and drops all cached messages but those on screen, since events may have been missed.
   */
  override initData(): void {
    this.logger.debug('[HalvioFacade] Initializing HalvioFacade data and removing caches');
    this.initialize();
    setTimeout(() => void this.gaps.removeAllMessageCaches());
  }

  override handleOffline(): void {
    this.logger.debug('[HalvioFacade] Handling offline state');
  }

  /** After an outage: everything stays on screen until it has been read again. */
  override handleOnline(): void {
    this.logger.debug('[HalvioFacade] Handling online state');
    // Messages that came during the outage may be missing after those on screen.
    this.openConversations.chatIds.forEach((chatId) => this.store.patchChannelState(chatId, superseded));
    this.readMarks.catchUp();
    this.ephemeral.clear();
    this.references.keepOnly(this.openConversations.chatIds);
    this.initData();
  }

  override reset(): void {
    this.icons.release();
    super.reset();
    this.leftNavigation.forgetLists();
    this.uploads.forget();
    this.store.resetChannels();
    this.ephemeral.clear();
    this.ringers.dismissAll();
  }

  /** Loads what the right bar shows: requests, what is unread in other orgs, snoozing. Never rejects. */
  readonly initializeRightNavData = async (): Promise<void> => {
    await Promise.all([
      this.requests.initializeHalvioRequests(),
      this.unreadCounts.getExternalUnreads(),
      this.notifications.loadGlobalNotificationSettings(),
    ]);
  };

  /** Loads the settings. Everything else is loaded when a view asks for it. */
  private initialize(): void {
    if (untracked(this.mayRead)) {
      void this.orgSettings.getHalvioUserSettings();
      void this.globalSettings.getGlobalHalvioUserSettings();
    }
  }

  private followSocket(): void {
    const events = inject(ServerEvents);
    const parts = [
      this.unreadCounts,
      this.chatChanges,
      this.uploads,
      this.messageTraffic,
      this.announced,
      this.callTraffic,
      this.ephemeral,
      this.typing,
      this.spaceChanges,
      this.sectionList,
      this.requests,
      this.notifications,
      this.orgSettings,
      this.globalSettings,
      this.commandsOfApps,
    ];
    parts.forEach(({ socketHandlers }) => events.on(socketHandlers));
    events
      .of('UserTypingPostedToInternalChat')
      .pipe(
        debounceByKey(TYPING_ENDS_MS, ({ userId, internalChatId }) => `${userId}-${internalChatId}`),
        takeUntilDestroyed(),
      )
      .subscribe(({ userId, internalChatId }) => this.typing.stopped(userId, internalChatId));
    // The service ends the ringing sooner, but nothing tells of that while the connection is lost.
    events
      .of('HalvioCallRinging')
      .pipe(
        debounceByKey(LONGEST_RINGING_MS, ({ channelId, callId }) => channelId ?? callId),
        takeUntilDestroyed(),
      )
      .subscribe((event) => this.callTraffic.stopRinging(event));
    // Former members of the org stay in their conversations, so that their messages keep a name.
    events.on({ UserDeleted: ({ userId }) => changePerson(this.store, userId, { isActive: false }) });
    events
      .of('UserGroupMembershipChanged')
      .pipe(
        debounceByKey(GROUP_PAUSE_MS, ({ groupId }) => groupId),
        takeUntilDestroyed(),
      )
      .subscribe(({ groupId }) => this.spaceChanges.refreshWhereGroupHasAccess(groupId));
    this.on('SocketConnected', () => this.initialize());
    this.on('FirstSocketConnected', () => this.gaps.catchUpWithFirstConnection());
  }
}
