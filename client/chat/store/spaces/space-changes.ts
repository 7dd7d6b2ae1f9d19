import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { SpacesApi } from '@client/core/api/chat/spaces-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { withMerged, withReplaced, withoutIds } from '@client/core/facade/collection-state';
import { Loader } from '@client/core/facade/loader';
import { ServerEventHandlers } from '@client/core/socket/server-events';
import { startingRole } from '@common/people/member-roles';
import { MembershipChange, SpaceMembershipRole } from '@common/protocol/chat-enums';
import { ChatUserGroupGrant, SpaceMembership } from '@common/protocol/chat-records';
import { MemberUser } from '@common/protocol/chat-socket-events';
import { User } from '@common/protocol/people-records';
import { ServerEventOf } from '@common/protocol/server-event';

import { ChatStore } from '../chat-store';
import { ChatChanges } from '../chats/chat-changes';
import { ChatLoader } from '../chats/chat-loader';
import { AccessChange, MemberChanges } from '../members/member-changes';
import { isJoining } from '../members/members';
import { UnreadCounts } from '../reading/unread-counts';
import { withFields } from '../with-fields';

type MembershipsChange = ServerEventOf<'SpaceMembershipsChanged'>['spaces'][number];

/** What happens to spaces and their members, told by the socket or by an own command that succeeded. */
export class SpaceChanges extends MemberChanges<SpaceMembership> {
  private readonly api = inject(SpacesApi);
  private readonly auth = inject(AuthFacade);
  private readonly spaces: Loader<string>;

  constructor(
    private readonly store: ChatStore,
    private readonly chats: ChatChanges,
    private readonly chatLoader: ChatLoader,
    private readonly unreads: UnreadCounts,
  ) {
    super();
    this.spaces = store.loader({
      read: ([spaceId = '']) => this.api.spaces.getById(spaceId),
      held: (spaceId) => store.space(spaceId),
      write: (space) =>
        patchState(store.state, ({ spaces }) => ({
          spaces: spaces.entityMap.has(space.id)
            ? withReplaced(spaces, space.id, () => space)
            : withMerged(spaces, [space]),
        })),
      mostKeys: 1,
    });
    store.missed.subscribe((spaceId) => this.spaces.changed(spaceId));
  }

  readonly socketHandlers: ServerEventHandlers = {
    SpaceMembersAdded: ({ spaceId, users }) => this.membersAdded(spaceId, users),
    SpaceMembersRemoved: ({ spaceId, userIds }) => this.membersRemoved(spaceId, userIds),
    SpaceMembershipRoleUpdated: ({ spaceId, userId, role }) => this.rolesChanged(spaceId, [{ userId, role }]),
    SpaceMembershipRolesUpdated: ({ spaceId, roleChanges }) => this.rolesChanged(spaceId, roleChanges),
    SpaceMembershipsChanged: ({ spaces }) => spaces.forEach((space) => this.ownMembershipChanged(space)),
    SpaceUserGroupsChanged: ({ spaceId }) => this.refreshSpace(spaceId),
    SpaceArchived: ({ spaceId }) => this.gone(spaceId),
    SpaceUpdated: ({ spaceId, type: _event, ...settings }) =>
      this.store.patchSpace(spaceId, ({ id, rowVersion, memberships, userGroups, ...held }) => ({
        id,
        rowVersion,
        memberships,
        userGroups,
        // Keeps the fields that this event never carries. Any other field that is missing has been emptied.
        isMandatory: held.isMandatory,
        autoMembership: held.autoMembership,
        userGroupIdsThatCanBrowsePublicChannels: held.userGroupIdsThatCanBrowsePublicChannels,
        userGroupIdsThatCanCreateChannels: held.userGroupIdsThatCanCreateChannels,
        ...settings,
      })),
  };

  /** Resolves once the space is in the store or can't be loaded for now; then it is loaded later. */
  readonly loadSpace = (spaceId: string): Promise<void> =>
    this.store.space(spaceId) ? Promise.resolve() : this.spaces.load(spaceId);

  /** Reads a known space again, or one that is on its way. */
  readonly refreshSpace = async (spaceId: string): Promise<void> => {
    if (this.store.space(spaceId)) {
      await this.spaces.refresh(spaceId);
    } else {
      this.store.missed.next(spaceId);
    }
  };

  /** Removes a space. The event comes first, so that views can leave while its chats are still there. */
  gone(spaceId: string): void {
    const chatIds = this.store.state
      .channels()
      .entities.filter((chat) => chat.spaceId === spaceId)
      .map(({ id }) => id);
    // The space may be on its way, as may some of its chats.
    this.store.missed.next(spaceId);
    if (!this.store.space(spaceId) && chatIds.length === 0) {
      // The person's own command has removed the space already, before this event.
      return;
    }
    this.store.raise('RemovedFromSpace', { spaceId, isOwnDeed: this.store.closing.has(spaceId) });
    this.store.forgetContents(chatIds);
    patchState(this.store.state, ({ spaces }) => ({ spaces: withoutIds(spaces, [spaceId]) }));
    this.store.updateChats((chats) => withoutIds(chats, chatIds));
    this.unreads.forgetChats(chatIds);
  }

  membersExpected(spaceId: string, users: readonly User[]): void {
    this.expectMembers(
      spaceId,
      users.map((user) => ({ user, spaceId, role: startingRole(user) })),
    );
  }

  membersAdded(spaceId: string, users: readonly MemberUser<SpaceMembershipRole>[]): void {
    const isNew = isJoining(this.store.space(spaceId)?.memberships, users, this.auth.currentUserId());
    this.addMembers(
      spaceId,
      users.map(({ role, ...user }) => ({ user, spaceId, role })),
    );
    if (isNew) {
      this.joined(spaceId);
    }
  }

  membersRemoved(spaceId: string, userIds: readonly string[]): void {
    const userId = this.auth.currentUserId();
    if (userId && userIds.includes(userId)) {
      this.gone(spaceId);
      return;
    }
    this.removeMembers(spaceId, userIds);
  }

  /** Reads all spaces and channels again that take members from this group. */
  refreshWhereGroupHasAccess(groupId: string): void {
    const hasGroup = ({ userGroups }: { readonly userGroups?: readonly ChatUserGroupGrant[] }) =>
      userGroups?.some(({ id }) => id === groupId) ?? false;
    const { spaces, channels } = this.store.state;
    spaces()
      .entities.filter(hasGroup)
      .forEach(({ id }) => void this.refreshSpace(id));
    channels()
      .entities.filter((chat) => !chat.parentChannelId && hasGroup(chat))
      .forEach(({ id }) => void this.chatLoader.refreshChannel(id));
  }

  protected override patchAccess(spaceId: string, change: AccessChange<SpaceMembership>): void {
    this.store.patchSpace(spaceId, (space) => withFields(space, change(space)));
  }

  /** Reads the space, since the person doesn't hear of the others who are new with them. */
  private joined(spaceId: string): void {
    void this.refreshSpace(spaceId);
    if (!this.store.space(spaceId)) {
      this.store.raise('AddedToSpace', { spaceId });
    }
  }

  private ownMembershipChanged({ spaceId, change, role, channels = [] }: MembershipsChange): void {
    const userId = this.auth.currentUserId();
    if (!userId) {
      return;
    }
    if (change === MembershipChange.Added) {
      this.joined(spaceId);
    } else if (change === MembershipChange.Removed) {
      this.gone(spaceId);
    } else if (role) {
      this.rolesChanged(spaceId, [{ userId, role }]);
    }
    for (const { channelId, change: channelChange, role: channelRole } of channels) {
      if (channelChange === MembershipChange.Added) {
        this.chats.joined(channelId);
      } else if (channelChange === MembershipChange.Removed) {
        this.chats.membersRemoved(channelId, [userId]);
      } else if (channelRole) {
        this.chats.rolesChanged(channelId, [{ userId, role: channelRole }]);
      }
    }
  }
}
