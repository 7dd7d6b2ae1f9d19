/*
 * Gathers users, group names and channel resolutions into one signal for code that formats texts.
 * The value is a new object whenever one of the three sources changes, so whatever reads it in a
 * reactive context follows renamed or newly resolved mentions.
 */
import { Service, computed, inject } from '@angular/core';

import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';

import { ReaderContext } from '../format/message-format.types';
import { ChannelMentionResolver } from './channel-mention-resolver';

/** The current names of the people, groups and channels that texts mention. */
@Service()
export class MentionNames {
  private readonly users = inject(UsersFacade).usersMap;
  private readonly groups = inject(UserGroupsFacade).groupNamesMap;
  private readonly channels = inject(ChannelMentionResolver).resolutions;

  readonly current = computed((): ReaderContext => ({
    usersMap: this.users(),
    groupNames: this.groups(),
    channelResolutions: this.channels(),
  }));
}
