import { Service, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { patchState } from '@ngrx/signals';

import { MembersApi } from '@client/core/api/chat/members-api';
import { BaseFacade } from '@client/core/facade/base-facade';
import { CollectionState, newCollection, withMerged } from '@client/core/facade/collection-state';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { ServerEvents } from '@client/core/socket/server-events';
import { debounceByKey } from '@client/core/utils/async/stream-operators';
import { RepresentedUserGroup } from '@common/protocol/group-access-records';
import { GroupType, UserGroup } from '@common/protocol/people-records';

/** The user groups that have members in one channel. */
export interface ChannelMentionGroups {
  /** The id of the channel. */
  readonly id: string;
  readonly groups: readonly RepresentedUserGroup[];
}

/** The record of a group that the org's list doesn't have, made of what the channel knows. */
export const asUserGroup = ({
  id,
  name,
  groupType,
  representedMemberUserIds,
}: RepresentedUserGroup): UserGroup => ({
  id,
  orgId: '',
  name,
  groupType: groupType as GroupType,
  userCount: representedMemberUserIds.length,
});

interface ChannelMentionGroupsState {
  readonly channels: CollectionState<ChannelMentionGroups>;
}

/** Changes of members come in bursts, so the groups are read again only after this pause. */
const PAUSE_MS = 1000;

/** Which user groups can be mentioned in which channel; kept up to date for channels that somebody looks at. */
@Service()
export class ChannelMentionGroupsFacade extends BaseFacade<ChannelMentionGroupsState> {
  private readonly api = inject(MembersApi);

  readonly state = this.initState({ channels: newCollection<ChannelMentionGroups>() });
  readonly channelGroupsMap = this.state.channels.entityMap;

  private readonly viewCounts = new Map<string, number>();
  private readonly lists = this.loader({
    read: ([channelId = '']: readonly string[]) => this.groupsOf(channelId),
    write: (groups, [id = '']) =>
      patchState(this.state, ({ channels }) => ({ channels: withMerged(channels, [{ id, groups }]) })),
    failure: 'Failed to load mentionable groups',
    isShown: (channelId) => this.viewCounts.has(channelId),
    mostKeys: 1,
  });

  constructor() {
    super();
    const events = inject(ServerEvents);
    events
      .of('UserGroupMembershipChanged', 'UserGroupDeleted')
      .pipe(
        debounceByKey(PAUSE_MS, ({ type, groupId }) => `${type} ${groupId}`),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.lists.distrust());
    events.on({ HalvioChannelUserGroupsChanged: ({ channelId }) => this.lists.distrust(channelId) });
  }

  /**
   * Keeps the channel's groups up to date while a view shows it. The view calls the returned function when it
   * ends.
   */
  registerActiveChannel(channelId: string): () => void {
    this.viewCounts.set(channelId, (this.viewCounts.get(channelId) ?? 0) + 1);
    let isActive = true;
    return () => {
      const count = this.viewCounts.get(channelId) ?? 0;
      if (isActive && count > 1) {
        this.viewCounts.set(channelId, count - 1);
      } else if (isActive) {
        this.viewCounts.delete(channelId);
      }
      isActive = false;
    };
  }

  /** Gives nothing when the channel's groups are loaded already, or when loading has just failed. */
  ensureLoaded(channelId: string): Promise<void> | undefined {
    const hasFailed = untracked(() => this.lists.status(channelId)) === 'failed';
    return hasFailed || this.lists.isThere(channelId) ? undefined : this.lists.load(channelId);
  }

  /** None in a chat that has been taken from the person meanwhile: its view is about to close. */
  private async groupsOf(channelId: string): Promise<readonly RepresentedUserGroup[]> {
    try {
      return await this.api.getRepresentedUserGroups(channelId);
    } catch (error) {
      if (isHttpErrorResponse(error) && error.status === 404) {
        return [];
      }
      throw error;
    }
  }
}
