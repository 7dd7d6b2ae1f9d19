import { inject } from '@angular/core';

import { NewSpace, SpacesApi } from '@client/core/api/chat/spaces-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { SpaceMembershipRole } from '@common/protocol/chat-enums';
import { Space } from '@common/protocol/chat-records';
import { User } from '@common/protocol/people-records';

import { ChatStore } from '../chat-store';
import { StoreCommands } from '../store-commands';
import { AssignedGroup } from '../members/members';
import { withTrimmedName } from '../trimmed-name';
import { withNews } from '../with-news';
import { SpaceChanges } from './space-changes';

export interface SpaceRoleChange {
  readonly spaceId: string;
  readonly userId: string;
  readonly role: SpaceMembershipRole;
}

export interface SpaceGroups {
  readonly spaceId: string;
  readonly userGroups: readonly AssignedGroup[];
}

export interface SpaceGroup {
  readonly spaceId: string;
  readonly userGroupId: string;
  readonly userGroupName: string;
}

export interface SpaceGroupRole {
  readonly spaceId: string;
  readonly userGroupId: string;
  readonly role: SpaceMembershipRole;
}

/** What people do with spaces. */
export class SpaceCommands {
  private readonly api = inject(SpacesApi);
  private readonly auth = inject(AuthFacade);
  private readonly commands: StoreCommands;

  constructor(
    private readonly store: ChatStore,
    private readonly changes: SpaceChanges,
  ) {
    this.commands = new StoreCommands(store);
  }

  /** Resolves to the new space's id when the space is in the store. */
  readonly createSpace = async (asked: NewSpace): Promise<string | undefined> => {
    const space = withTrimmedName(asked);
    const me = this.auth.currentUserId();
    const id = await this.commands.run({
      send: () =>
        this.commands.create({
          post: () => this.api.spaces.post(space),
          known: this.store.state.spaces().entities,
          readAll: (context) => this.api.spaces.get(context),
          isMeant: ({ name, memberships }) =>
            name === space.name &&
            !!memberships?.some(({ user, role }) => user.id === me && role === SpaceMembershipRole.Owner),
        }),
      failure: 'There was an error creating the space.',
    });
    if (id) {
      // The space exists even if it can't be read back now; an event brings it later.
      await this.changes.loadSpace(id);
    }
    return id;
  };

  /** Changes the named fields; all others stay as they are. */
  readonly updateSpace = async (asked: Partial<Space> & { id: string }): Promise<void> => {
    const change = withTrimmedName(asked);
    const before = this.store.space(change.id);
    if (!before) {
      // A form may save its last change after the person has lost the space.
      return;
    }
    const { iconEmoji, iconColor } = change;
    // A chosen colour or symbol replaces the picture.
    const dropsPicture = iconEmoji !== undefined || iconColor !== undefined;
    await this.commands.run({
      send: () => this.api.spaces.patch(change.id, change),
      success: 'Space updated successfully.',
      failure: 'There was an error updating the space.',
      done: () =>
        this.store.patchSpace(change.id, (space) => {
          const changed = { ...space, ...change, ...(dropsPicture && { hasIconImage: false }) };
          // Events may have brought a later change of somebody else before this answer.
          return withNews(changed, space, before);
        }),
    });
  };

  readonly archiveSpace = async (spaceId: string): Promise<void> => {
    await this.store.closing.during([spaceId], () =>
      this.commands.run({
        send: () => this.api.archiveSpace(spaceId),
        failure: 'There was an error archiving the space.',
        done: () => this.changes.gone(spaceId),
      }),
    );
  };

  readonly addSpaceMembers = async (spaceId: string, users: readonly User[]): Promise<void> => {
    await this.commands.run({
      send: () =>
        this.api.addSpaceMembers(
          spaceId,
          users.map(({ id }) => id),
        ),
      success: 'Space members added successfully.',
      failure: 'There was an error adding members to the space.',
      done: () => this.changes.membersExpected(spaceId, users),
    });
  };

  readonly removeSpaceMember = async ({ spaceId, user }: { spaceId: string; user: User }): Promise<void> => {
    const space = this.store.space(spaceId);
    if (!space) {
      return;
    }
    const isSelf = user.id === this.auth.currentUserId();
    const name = user.fullName || user.email;
    await this.store.closing.during(isSelf ? [spaceId] : [], () =>
      this.commands.run({
        send: () => this.api.removeSpaceMember(spaceId, user.id),
        success: isSelf
          ? `Successfully left ${space.name}.`
          : `Successfully removed ${name} from ${space.name}.`,
        failure: isSelf
          ? `There was an error leaving ${space.name}.`
          : `There was an error removing ${name} from ${space.name}.`,
        done: () => this.changes.membersRemoved(spaceId, [user.id]),
      }),
    );
  };

  readonly setSpaceMembershipRole = async ({ spaceId, userId, role }: SpaceRoleChange): Promise<void> => {
    await this.commands.run({
      send: () => this.api.setSpaceMembershipRole(spaceId, userId, role),
      success: 'Successfully updated the membership role.',
      failure: 'There was an error updating the membership role.',
      done: () => this.changes.rolesChanged(spaceId, [{ userId, role }]),
    });
  };

  readonly assignSpaceUserGroups = async ({ spaceId, userGroups }: SpaceGroups): Promise<void> => {
    await this.commands.run({
      send: () =>
        this.api.assignSpaceUserGroups(
          spaceId,
          userGroups.map(({ id }) => id),
        ),
      success: userGroups.length === 1 ? 'Group added successfully.' : 'Groups added successfully.',
      failure: 'There was an error adding groups to the space.',
      done: () => this.changes.groupsAssigned(spaceId, userGroups),
    });
  };

  readonly removeSpaceUserGroup = async (group: SpaceGroup): Promise<void> => {
    const { spaceId, userGroupId, userGroupName } = group;
    await this.commands.run({
      send: () => this.api.removeSpaceUserGroup(spaceId, userGroupId),
      success: `Successfully removed ${userGroupName}.`,
      failure: `There was an error removing ${userGroupName} from the space.`,
      done: () => this.changes.groupRemoved(spaceId, userGroupId),
    });
  };

  readonly setSpaceUserGroupRole = async ({ spaceId, userGroupId, role }: SpaceGroupRole): Promise<void> => {
    await this.commands.run({
      send: () => this.api.setSpaceUserGroupRole(spaceId, userGroupId, role),
      success: "Successfully updated the group's role.",
      failure: "There was an error updating the group's role.",
      done: () => this.changes.groupRoleChanged(spaceId, userGroupId, role),
    });
  };
}
