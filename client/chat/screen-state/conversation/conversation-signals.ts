import { Signal, computed, inject } from '@angular/core';

import { isChannel } from '@client/core/api/chat/chat-paths';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import { HalvioFacade } from '../../store/halvio-facade';
import { MessageDraftService } from '../drafts/message-draft.service';
import { mergedByTime, withDayMarkers } from './day-markers';

/** The product's own bot takes part in this direct message. */
export function isZibDM(chat: InternalChat | undefined, zibUserId: string | undefined): boolean {
  return (
    Boolean(zibUserId) &&
    chat?.type === ChatTypes.Direct &&
    Boolean(chat.memberships?.some(({ user }) => user.id === zibUserId))
  );
}

/**
 * A channel or direct message, and the thread that is open in it: in `HalvioDataState` those that the address names, in
 * `ViewState` those of its own view. Each signal keeps its value while something else of the chat changes.
 */
export abstract class ConversationSignals {
  protected readonly store = inject(HalvioFacade);
  protected readonly auth = inject(AuthFacade);
  protected readonly orgs = inject(OrgsFacade);
  protected readonly drafts = inject(MessageDraftService);

  /** Empty when there is none. */
  protected abstract readonly shownChannelId: Signal<string>;
  protected abstract readonly shownThreadId: Signal<string>;

  private readonly channelState = computed(() => this.store.channelSignalState(this.shownChannelId())());
  private readonly threadState = computed(() => this.store.channelSignalState(this.shownThreadId())());

  /** Of the address in `HalvioDataState`, of the view in `ViewState`. */
  readonly currentChannel = computed(() => this.store.channelMap().get(this.shownChannelId()));
  /** Of the address in `HalvioDataState`, of the view in `ViewState`. */
  readonly currentThread = computed(() => this.store.channelMap().get(this.shownThreadId()));
  readonly currentChannelType = computed(() => this.currentChannel()?.type);

  private readonly channelMessages = computed(() => this.channelState().messages.entities);
  private readonly threadMessages = computed(() => this.threadState().messages.entities);
  /**
   * The messages of the address's chat in `HalvioDataState`, of the view's in `ViewState`: oldest first, together with
   * those that only this client shows. The first of each day is marked.
   */
  readonly currentChannelMessages = computed(() =>
    withDayMarkers(
      mergedByTime(this.channelMessages(), this.store.ephemeralMessages(this.shownChannelId())()),
    ),
  );
  /** Like `currentChannelMessages`, for the thread. */
  readonly currentThreadMessages = computed(() =>
    withDayMarkers(mergedByTime(this.threadMessages(), this.store.ephemeralMessages(this.shownThreadId())())),
  );
  readonly loadedAllCurrentChannelMessages = computed(() => this.channelState().loadedAllMessages);
  readonly loadedAllCurrentThreadMessages = computed(() => this.threadState().loadedAllMessages);
  readonly currentChannelUsersTyping = computed(() => this.channelState().usersTyping);
  readonly currentThreadUsersTyping = computed(() => this.threadState().usersTyping);

  readonly currentChannelDraft = computed(() => this.drafts.getMessageDraft(this.shownChannelId()));
  readonly currentChannelAttachmentsDraft = computed(() =>
    this.drafts.getAttachmentsDraft(this.shownChannelId()),
  );
  readonly currentThreadDraft = computed(() => this.drafts.getMessageDraft(this.shownThreadId()));
  readonly currentThreadAttachmentsDraft = computed(() =>
    this.drafts.getAttachmentsDraft(this.shownThreadId()),
  );

  private readonly threads = computed(() => this.channelState().threadSummaries);
  readonly currentChannelThreadSummaries = computed(() => this.threads().entities);
  readonly currentChannelThreadSummaryMap = computed(() => this.threads().entityMap);
  readonly loadingThreads = computed(() => this.store.isLoadingThreads(this.shownChannelId()));

  private readonly pins = computed(() => this.channelState().pinnedMessages);
  readonly currentChannelPinnedMessages = computed(() => this.pins().entities);
  readonly loadingPinnedMessages = computed(() => this.store.isLoadingPins(this.shownChannelId()));
  readonly hasFailedToLoadPins = computed(() => this.store.hasFailedToLoadPins(this.shownChannelId()));
  readonly pinnedMessagesPagesRetrieved = computed(() => this.pins().pagesRetrieved);
  readonly pinnedMessagesAllLoaded = computed(() => this.pins().allPagesLoaded);

  readonly currentChannelNotificationSettings = computed(
    () => this.channelState().channelNotificationsSettings,
  );
  readonly currentThreadNotificationSettings = computed(
    () => this.threadState().channelNotificationsSettings,
  );

  readonly isCurrentChannelZibDM = computed(() => isZibDM(this.currentChannel(), this.orgs.zibUserId()));
  readonly isCurrentThreadCreator = computed(() => {
    const [userId, thread] = [this.auth.currentUserId(), this.currentThread()];
    return Boolean(userId) && thread?.createdByUserId === userId;
  });
  /** Only channels can do without reactions. */
  readonly canUseReactionsInCurrentChannelOrThread = computed(() => {
    const channel = this.currentChannel();
    return channel !== undefined && (!isChannel(channel) || channel.areReactionsEnabled !== false);
  });
}
