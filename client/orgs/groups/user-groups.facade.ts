/*
 * Holds the groups and the loaded member lists in one store that three sources feed: loaders that
 * read on demand, commands that patch the state once the service has accepted a change, and socket
 * events. The loaders work together: a new list of groups triggers a fresh read of the member
 * lists still held, and a membership change triggers a fresh read of that group's counts. Adding
 * to or removing from a single group requires its member list to be loaded first.
 */
import { Service, computed, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { BaseFacade } from '@client/core/facade/base-facade';
import { withMerged, withReplaced } from '@client/core/facade/collection-state';
import { Commands } from '@client/core/facade/commands';
import { ServerEvents } from '@client/core/socket/server-events';
import { sortByText } from '@client/core/utils/sorting';
import { UserGroupAssignment } from '@common/protocol/group-access-records';
import { UserGroup } from '@common/protocol/people-records';

import { GroupAccessApi } from './group-access-api';
import { UserGroupLooks, UserGroupsApi } from './user-groups-api';
import {
  GroupMember,
  MembersChange,
  UserGroupsState,
  initialGroupsState,
  withAllGroups,
  withGroupCreated,
  withGroupUpdated,
  withMembersChanged,
  withoutGroup,
} from './user-groups-state';

/** The user groups of the org, and the members of those that somebody looks at. */
@Service()
export class UserGroupsFacade extends BaseFacade<UserGroupsState> {
  private readonly api = inject(UserGroupsApi);
  private readonly access = inject(GroupAccessApi);
  private readonly commands = new Commands(this.generation);

  readonly state = this.initState(initialGroupsState);

  readonly groups = this.state.groups.entities;
  readonly groupsMap = this.state.groups.entityMap;
  readonly groupMembershipsMap = this.state.groupMemberships.entityMap;
  readonly sortedGroups = computed(() => sortByText(this.groups(), 'name', false, 'id'));
  /** Stays the same map until a name changes. */
  readonly groupNamesMap = computed(
    (): ReadonlyMap<string, string> => new Map(this.groups().map(({ id, name }) => [id, name])),
    { equal: (a, b) => a.size === b.size && [...a].every(([id, name]) => b.get(id) === name) },
  );

  private readonly list = this.loader<string, readonly UserGroup[]>({
    read: () => this.api.getUserGroups(),
    // The order matters: `withAllGroups` first drops the member lists of groups that are gone, so
    // the keys read afterwards belong to groups that still exist. On a first load no lists are
    // held and nothing more is read.
    write: (groups) => {
      patchState(this.state, (state) => withAllGroups(state, groups));
      void this.loadMembersOf([...this.groupMembershipsMap().keys()]);
    },
    failure: 'Failed to load groups',
    held: () => this.groups(),
    isShown: () => true,
  });
  readonly loadedGroups = computed(() => this.list.status() === 'there');
  readonly loadingGroups = computed(() => this.list.status() === 'loading');
  readonly groupsStatus = computed(() => this.list.status());

  /**
   * Loads members only when somebody looks at a group. After an outage that waits until it is known which
   * groups are left.
   */
  private readonly members = this.loader<string, readonly GroupMember[]>({
    // Takes a single key, in line with `mostKeys: 1`, since the endpoint serves one group per
    // request. The default is there for the type, as an array element may be undefined.
    read: ([groupId = '']) => this.api.getUserGroupMemberships(groupId),
    write: (memberships, [id = '']) =>
      patchState(this.state, ({ groupMemberships }) => ({
        groupMemberships: withMerged(groupMemberships, [{ id, memberships }]),
      })),
    failure: 'Failed to load group members',
    // Undefined for a group whose members haven't been read, which differs from an empty list.
    held: (groupId) => this.groupMembershipsMap().get(groupId),
    mostKeys: 1,
  });

  failedToLoadMembers(groupId: string): boolean {
    return this.members.status(groupId) === 'failed';
  }

  /**
   * Reads a group again for its counts, because only the service can tell guests and connected users apart.
   * Changes come in bursts, so it waits for their end.
   */
  private readonly counts = this.loader<string, UserGroup | undefined>({
    // The group may be deleted while the read waits for the burst to end. Then no request goes
    // out, and `write` skips the undefined result.
    read: async ([groupId = '']) =>
      this.groupsMap().has(groupId) ? this.api.getUserGroup(groupId) : undefined,
    // Replaces the whole group, including the guest and connected counts, which
    // `withMembersChanged` leaves as they were.
    write: (group) => group && this.replaceGroup(group.id, () => group),
    held: (groupId) => this.groupsMap().get(groupId),
    collectMs: 1000,
    mostKeys: 1,
  });

  /**
   * Field initialisers run right after `super()`, so the state and the loaders exist before the
   * first event can arrive.
   */
  constructor() {
    super();
    inject(ServerEvents).on({
      UserGroupCreated: (event) => patchState(this.state, (state) => withGroupCreated(state, event)),
      UserGroupUpdated: (event) => patchState(this.state, (state) => withGroupUpdated(state, event)),
      UserGroupDeleted: ({ groupId }) => patchState(this.state, (state) => withoutGroup(state, groupId)),
      // The change shows at once in the member list and the number of members. The read that
      // follows isn't awaited and brings the counts that the event can't supply.
      UserGroupMembershipChanged: (event) => {
        patchState(this.state, (state) => withMembersChanged(state, event.groupId, event));
        this.counts.distrust(event.groupId);
        void this.counts.load(event.groupId);
      },
    });
  }

  /** The names that a group can't have, because others have them. */
  namesBeside(groupId: string | undefined): readonly string[] {
    // The group's own name is left out, so that saving it unchanged is no clash. For a new group
    // the id is undefined, and the names of all groups are returned.
    return this.groups().flatMap(({ id, name }) => (id === groupId ? [] : name));
  }

  /** `force` reads again even if a request is under way. */
  loadGroups(force = false): Promise<void> {
    return force ? this.list.refresh() : this.list.load();
  }

  /**
   * As with `loadGroups`, `force` chooses a refresh over an ordinary load, here for one group.
   */
  loadGroupMemberships(groupId: string, force = false): Promise<void> {
    return force ? this.members.refresh(groupId) : this.members.load(groupId);
  }

  /** The roles that the group grants in spaces and channels. */
  getUserGroupAssignments(groupId: string): Promise<UserGroupAssignment[]> {
    return this.access.getUserGroupAssignments(groupId);
  }

  /** Resolves to the new group's id. */
  async createGroup(name: string, iconEmoji: string, iconColor: number): Promise<string | undefined> {
    const { groupId } = await this.commands.run({
      // Two requests count as one command. The `catch` covers just the second, so a failed read
      // doesn't turn a successful creation into an error, while a failed creation still rejects.
      // Without an id there is nothing to read.
      send: async (asSender) => {
        const groupId = await this.api.createUserGroup({ name, iconEmoji, iconColor });
        // The group exists even if it can't be read now; the socket also tells of it.
        const group =
          groupId && (await asSender(() => this.api.getUserGroup(groupId)).catch(() => undefined));
        return { groupId, group };
      },
      // The socket event may have stored the group already, hence a merge by id. If the group
      // couldn't be read, the state is left to that event.
      done: ({ group }) => {
        if (group) {
          patchState(this.state, ({ groups }) => ({ groups: withMerged(groups, [group]) }));
        }
      },
      success: 'Group created',
      failure: 'Failed to create group',
    });
    return groupId;
  }

  /** Sends nothing but the changes, because somebody else may be changing the rest. */
  async updateGroup(groupId: string, changes: Partial<UserGroupLooks>): Promise<void> {
    // For a group that isn't in the store, this returns without a request or a message.
    if (this.groupsMap().has(groupId)) {
      await this.commands.run({
        send: () => this.api.updateUserGroup(groupId, changes),
        // The changes are laid over the group as it is stored when the request ends, not as it was
        // at the start, so other fields that an event updated meanwhile are kept.
        done: () => this.replaceGroup(groupId, (stored) => ({ ...stored, ...changes })),
        success: 'Group updated',
        failure: 'Failed to update group',
      });
    }
  }

  /**
   * The group stays visible until the service has confirmed; then it goes together with its member
   * list.
   */
  async deleteGroup(groupId: string): Promise<void> {
    await this.commands.run({
      send: () => this.api.deleteUserGroup(groupId),
      done: () => patchState(this.state, (state) => withoutGroup(state, groupId)),
      success: 'Group deleted',
      failure: 'Failed to delete group',
    });
  }

  async addMembers(groupId: string, userIds: readonly string[]): Promise<void> {
    // With no ids, or with a member list that isn't loaded, this does nothing and says nothing.
    // Load the memberships first.
    if (userIds.length && this.groupMembershipsMap().has(groupId)) {
      await this.commands.run({
        send: () => this.api.addUserGroupMembers(groupId, userIds),
        done: () => this.showMembers(groupId, { addedUserIds: userIds }),
        success: 'Members added to group',
        failure: 'Failed to add members to group',
      });
    }
  }

  removeMember(groupId: string, userId: string): Promise<void> {
    // Shares `remove` with the plural method and differs in the failure text; the success text
    // follows the number of ids.
    return this.remove(groupId, [userId], 'Failed to remove member from group');
  }

  removeMembers(groupId: string, userIds: readonly string[]): Promise<void> {
    return this.remove(groupId, userIds, 'Failed to remove members from group');
  }

  /**
   * Unlike `addMembers`, this doesn't need the member lists, because `showMembers` copes with
   * groups whose list isn't loaded.
   */
  async addMembersToGroups(groupIds: readonly string[], userIds: readonly string[]): Promise<void> {
    if (groupIds.length && userIds.length) {
      await this.commands.run({
        // Sends one request per group, all at the same time. The command counts as sent when every
        // one has succeeded, and a single failure rejects the whole.
        send: () => Promise.all(groupIds.map((groupId) => this.api.addUserGroupMembers(groupId, userIds))),
        done: () => groupIds.forEach((groupId) => this.showMembers(groupId, { addedUserIds: userIds })),
        success: userIds.length === 1 ? 'Teammate added to groups' : 'Teammates added to groups',
        failure: 'Failed to add teammates to groups',
      });
    }
  }

  /**
   * The guard keeps an empty list from becoming a `load` call without keys. Otherwise each id is
   * passed as a key of its own.
   */
  private async loadMembersOf(groupIds: readonly string[]): Promise<void> {
    if (groupIds.length) {
      await this.members.load(...groupIds);
    }
  }

  private async remove(groupId: string, userIds: readonly string[], failure: string): Promise<void> {
    // The same precondition as in `addMembers`: at least one id, and a loaded member list.
    if (userIds.length && this.groupMembershipsMap().has(groupId)) {
      await this.commands.run({
        send: () => this.api.removeUserGroupMembers(groupId, userIds),
        done: () => this.showMembers(groupId, { removedUserIds: userIds }),
        success: userIds.length === 1 ? 'Member removed from group' : 'Members removed from group',
        failure,
      });
    }
  }

  /**
   * Applies a change to the loaded member list. If that isn't loaded, the number of members has to be read
   * from the service.
   */
  private showMembers(groupId: string, change: MembersChange): void {
    // Without the list, `withMembersChanged` could just add up ids, and somebody who was already a
    // member would be counted again. So the number is left alone until the read below brings it.
    if (this.groupMembershipsMap().has(groupId)) {
      patchState(this.state, (state) => withMembersChanged(state, groupId, change));
    }
    // Needed even when the list is loaded, because the split into guests and connected users can't
    // be told from user ids. It isn't awaited, so the command doesn't wait for it.
    void this.counts.refresh(groupId);
  }

  /**
   * `change` receives the group as stored at the moment of the patch, so callers shouldn't work
   * from a copy they took earlier.
   */
  private replaceGroup(groupId: string, change: (group: UserGroup) => UserGroup): void {
    patchState(this.state, ({ groups }) => ({ groups: withReplaced(groups, groupId, change) }));
  }
}
