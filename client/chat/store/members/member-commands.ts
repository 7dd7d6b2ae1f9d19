import { inject } from '@angular/core';

import { channelPath, spacePath } from '@client/core/api/chat/chat-paths';
import { MembersApi } from '@client/core/api/chat/members-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { Command } from '@client/core/facade/commands';
import { MemberRole } from '@common/people/member-roles';
import { GroupReference } from '@common/protocol/chat-records';
import { User } from '@common/protocol/people-records';

import { ChatStore } from '../chat-store';
import { ChatChanges } from '../chats/chat-changes';
import { SpaceChanges } from '../spaces/space-changes';
import { StoreCommands } from '../store-commands';
import { AssignedGroup } from './members';

interface Place {
  readonly name: string;
  /** Where the service has it. */
  readonly path: string;
}

/** What people do with the members and groups of channels, or with those of spaces. Each command begins with its id. */
export class MemberCommands {
  private readonly api = inject(MembersApi);
  private readonly auth = inject(AuthFacade);
  private readonly commands: StoreCommands;

  constructor(
    private readonly store: ChatStore,
    private readonly kind: 'channel' | 'space',
    private readonly changes: ChatChanges | SpaceChanges,
  ) {
    this.commands = new StoreCommands(store);
  }

  readonly add = (placeId: string, users: readonly User[]): Promise<void> => {
    const userIds = users.map(({ id }) => id);
    const isSpace = this.kind === 'space';
    return this.run(placeId, ({ path }) => ({
      send: () => this.api.addChatMembers(path, userIds),
      success: isSpace ? 'Space members added successfully.' : 'Members added successfully.',
      failure: `There was an error adding members to the ${isSpace ? 'space' : 'chat'}.`,
      done: () => this.changes.membersExpected(placeId, users),
    }));
  };

  readonly remove = (placeId: string, user: User): Promise<void> => {
    const isSelf = user.id === this.auth.currentUserId();
    const name = user.fullName || user.email;
    return this.store.closing.during(isSelf ? [placeId] : [], () =>
      this.run(placeId, (place) => ({
        send: () => this.api.removeChatMember(place.path, user.id),
        success: isSelf
          ? `Successfully left ${place.name}.`
          : `Successfully removed ${name} from ${place.name}.`,
        failure: isSelf
          ? `There was an error leaving ${place.name}.`
          : `There was an error removing ${name} from ${place.name}.`,
        done: () => this.changes.membersRemoved(placeId, [user.id]),
      })),
    );
  };

  readonly setRole = (placeId: string, userId: string, role: MemberRole): Promise<void> =>
    this.run(placeId, ({ path }) => ({
      send: () => this.api.updateRole(path, userId, role),
      success: 'Successfully updated the membership role.',
      failure: 'There was an error updating the membership role.',
      done: () => this.changes.rolesChanged(placeId, [{ userId, role }]),
    }));

  readonly assignGroups = (placeId: string, groups: readonly AssignedGroup[]): Promise<void> => {
    const groupIds = groups.map(({ id }) => id);
    return this.run(placeId, ({ path }) => ({
      send: () => this.api.assignUserGroups(path, groupIds),
      success: groups.length === 1 ? 'Group added successfully.' : 'Groups added successfully.',
      failure: `There was an error adding groups to the ${this.kind}.`,
      done: () => this.changes.groupsAssigned(placeId, groups),
    }));
  };

  readonly removeGroup = (
    placeId: string,
    { id: userGroupId, name: userGroupName }: GroupReference,
  ): Promise<void> =>
    this.run(placeId, ({ path }) => ({
      send: () => this.api.removeUserGroup(path, userGroupId),
      success: `Successfully removed ${userGroupName}.`,
      failure: `There was an error removing ${userGroupName} from the ${this.kind}.`,
      done: () => this.changes.groupRemoved(placeId, userGroupId),
    }));

  readonly setGroupRole = (placeId: string, userGroupId: string, role: MemberRole): Promise<void> =>
    this.run(placeId, ({ path }) => ({
      send: () => this.api.setUserGroupRole(path, userGroupId, role),
      success: "Successfully updated the group's role.",
      failure: "There was an error updating the group's role.",
      done: () => this.changes.groupRoleChanged(placeId, userGroupId, role),
    }));

  /** Sends nothing if the store doesn't hold the channel or space. */
  private async run(placeId: string, command: (place: Place) => Command): Promise<void> {
    const place = this.find(placeId);
    if (place) {
      await this.commands.run(command(place));
    }
  }

  private find(placeId: string): Place | undefined {
    if (this.kind === 'space') {
      const space = this.store.space(placeId);
      return space && { name: space.name, path: spacePath(placeId) };
    }
    const chat = this.store.chat(placeId);
    return chat && { name: chat.name, path: channelPath(chat) };
  }
}
