import { Signal, computed, effect, inject, untracked } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { PerfLogger } from '@client/core/logging/perf-logger';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { isOutsider } from '@common/people/is-outsider';
import { ChatTypes, MessageBlockType } from '@common/protocol/chat-enums';

import { ChannelMentionGroupsFacade } from '../../mentions/channel-mention-groups.facade';
import { isLeftAlone } from '../../screen-state/conversation/chat-permissions';
import { ViewState } from '../../screen-state/conversation/view-state';
import { ReplyContext } from '../../screen-state/drafts/reply-context';
import { HalvioDataState } from '../../screen-state/halvio-data-state';
import { isSystemMessage } from '../message/author/message-author';
import { chatLabel, disabledInputMessage } from './conversation-texts';
import { ShownConversation } from './shown-conversation';

/**
 * What the composer has to know of its conversation, or why there is none. Create it in a field: it uses
 * `inject`.
 */
export class ComposerSetting {
  private readonly shown = inject(ShownConversation);
  private readonly view = inject(ViewState);
  private readonly chats = inject(HalvioDataState);
  private readonly userId = inject(AuthFacade).currentUserId;
  private readonly users = inject(UsersFacade).usersMap;
  private readonly perf = inject(PerfLogger);
  private readonly integrations = inject(OrgsFacade).integrationsMap;

  constructor(private readonly reply: Signal<ReplyContext | undefined>) {
    const groups = inject(ChannelMentionGroupsFacade);
    const usesGroups = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableUserGroups);
    effect((onCleanup) => {
      const channelId = this.mentionGroupsChannelId();
      if (channelId && usesGroups() && this.view.canPostInCurrentChannelOrThread()) {
        untracked(() => {
          onCleanup(groups.registerActiveChannel(channelId));
          void groups.ensureLoaded(channelId);
        });
      }
    });
  }

  /** The name of the conversation that a message or file would be sent to. */
  readonly destination = computed(() => {
    const chat = this.shown.chat();
    return this.shown.isCreatingThread() ? 'thread' : chat ? chatLabel(chat) : '';
  });
  readonly placeholder = computed(() =>
    this.shown.isCreatingThread() ? 'Start a thread with a message' : `Message ${this.destination()}`,
  );

  private readonly members = computed(() => {
    const { memberships = [] } = this.shown.chat() ?? this.shown.parentChannel() ?? {};
    return this.perf.track('[Channel] compute current members', () =>
      memberships.filter(({ endedDateTime, user }) => !endedDateTime && user.isActive !== false),
    );
  });
  readonly memberIds = computed(() => this.members().map(({ user }) => user.id));
  /** Guests, and people of connected orgs. */
  readonly externalMemberCount = computed(() => {
    const users = this.users();
    return this.memberIds().filter((id) => isOutsider(users.get(id))).length;
  });
  readonly dmUserCount = computed(() =>
    this.shown.chat()?.type === ChatTypes.Direct ? this.memberIds().length : undefined,
  );
  readonly enableGroupMentions = computed(
    () => this.view.currentChannelType() !== ChatTypes.Direct || this.memberIds().length > 1,
  );
  /** A thread mentions the groups of its channel. */
  readonly mentionGroupsChannelId = computed(
    () =>
      this.view.currentChannel()?.id ??
      this.view.currentThread()?.parentChannelId ??
      (this.shown.parentChannelId() || undefined),
  );

  private readonly replyTarget = computed(() => {
    const id = this.reply()?.messageId;
    return id === undefined
      ? undefined
      : (this.shown.messages().find((message) => message.id === id) ??
          this.chats.referencedMessageMap().get(id));
  });
  readonly replyToIsSystemMessage = computed(() => isSystemMessage(this.replyTarget()));
  readonly replyToIsCallMessage = computed(
    () =>
      this.replyToIsSystemMessage() &&
      Boolean(this.replyTarget()?.body.some(({ type }) => type === MessageBlockType.HalvioCallMessageBlock)),
  );
  readonly replyToIntegrationName = computed(
    () => this.integrations().get(this.replyTarget()?.integrationId ?? '')?.name,
  );

  /** Whether the person looks at a public channel without being a member. */
  readonly canJoin = computed(() => {
    const membership = this.view.currentMembership();
    return (
      this.view.currentChannelType() === ChatTypes.Public &&
      Boolean(this.userId()) &&
      (!membership || Boolean(membership.endedDateTime))
    );
  });
  readonly disabledText = computed(() =>
    disabledInputMessage(this.view.currentChannel(), {
      isThread: !this.shown.isChannelMode(),
      isZibDM: this.view.isCurrentChannelZibDM(),
      isAlone: isLeftAlone(this.view.currentChannel(), this.userId()),
      isClosedToVisitor: this.view.isClosedToVisitor(),
    }),
  );
}
