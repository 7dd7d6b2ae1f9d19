/*
 * Turns records of the chat, group and user stores into entries of one common shape, in four
 * lists. The lists are computed signals, so they follow their stores and need no refresh.
 * ensureLoaded only starts the loading of people and groups and returns at once; the lists fill
 * when the stores do. Filtering and sorting happen in the signals, while the functions below the
 * class each map a single record.
 */
import { Service, computed, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { sortByText } from '@client/core/utils/sorting';
import { StringUtils } from '@client/core/utils/string-utils';
import { AudienceEntry } from '@client/orgs/audience/audience-entry';
import type { AudienceSource as Source } from '@client/orgs/audience/audience-source-registry';
import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { SpaceIcons } from '@client/orgs/space-icons';
import { OrgUser } from '@client/orgs/users/org-user';
import { personTexts } from '@client/orgs/users/person-fields';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { AudienceEntryKind } from '@common/protocol/audience-records';
import { Space } from '@common/protocol/chat-records';
import { UserGroup, UserType } from '@common/protocol/people-records';

import { chatIconOf } from '../icons/chat-icon';
import { HalvioDataState } from '../screen-state/halvio-data-state';
import { HalvioFacade } from '../store/halvio-facade';
import { isLive, isLiveMember } from '../store/members/members';
import { ShownChat } from '../store/shown-records';

/** The person's spaces and channels and the org's groups and people, for whoever names an audience. */
@Service()
export class AudienceSource implements Source {
  private readonly chats = inject(HalvioFacade);
  private readonly data = inject(HalvioDataState);
  private readonly groups = inject(UserGroupsFacade);
  private readonly users = inject(UsersFacade);
  private readonly currentUserId = inject(AuthFacade).currentUserId;
  /**
   * Read in two ways: userGroups reacts whenever the flag changes, but ensureLoaded looks at it
   * only at the moment of the call.
   */
  private readonly hasGroups = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableUserGroups);

  readonly spaces = computed(() => {
    // Having the space in the store isn't enough: the person needs a live membership, and a space
    // without an id is dropped.
    const own = this.chats
      .spaces()
      .filter(({ id, memberships }) => id && isLiveMember(memberships, this.currentUserId()));
    return sortByText(own.map(spaceEntry), 'name', false);
  });

  /**
   * Keeps the order that the store gives. The space is looked up only for its name, so a channel
   * whose space isn't in the map is still offered.
   */
  readonly channels = computed(() =>
    this.data
      .mentionableChannels()
      .map((chat) => channelEntry(chat, this.chats.spaceMap().get(chat.spaceId ?? ''))),
  );

  /**
   * With the flag off the list is empty even if the store holds groups. The groups arrive sorted,
   * and filtering keeps that order.
   */
  readonly userGroups = computed(() =>
    this.hasGroups()
      ? this.groups
          .sortedGroups()
          .filter(({ groupType }) => !UserGroupUtils.isExternalCohort(groupType))
          .map(groupEntry)
      : [],
  );

  readonly people = computed(() => {
    const active = this.users
      .users()
      .filter(({ userType, status }) => userType === UserType.Internal && status === 'active');
    // Case doesn't count in the order: the spec expects "ann" before "Kay".
    return sortByText(active.map(personEntry), 'name', false);
  });

  /** The chat itself loads spaces and channels. What fails here is reported by a toast. */
  ensureLoaded(): void {
    // The empty catch keeps a failed load from becoming an unhandled rejection. Callers get no
    // sign of the failure, as nothing is returned to them.
    this.users.loadAllUsers().catch(() => undefined);
    if (this.hasGroups()) {
      this.groups.loadGroups().catch(() => undefined);
    }
  }
}

/**
 * Ended memberships aren't counted, and a space without a membership list counts as 0. An emoji
 * that is missing or has no icon falls back to the home icon.
 */
function spaceEntry({ id, name, memberships = [], iconEmoji, iconColor }: Space): AudienceEntry {
  return {
    kind: AudienceEntryKind.Space,
    id,
    name,
    description: `Space · ${StringUtils.count(memberships.filter(isLive).length, 'member')}`,
    svgIcon: SpaceIcons.get(iconEmoji ?? '') ?? SpaceIcons.get('home'),
    avatarColor: iconColor ?? 0,
    avatarShape: 'squircle',
  };
}

function channelEntry(chat: ShownChat, space: Space | undefined): AudienceEntry {
  return {
    kind: AudienceEntryKind.Channel,
    id: chat.id,
    name: chat.name,
    description: space ? `Channel · ${space.name}` : 'Channel',
    svgIcon: chatIconOf(chat, false),
    avatarColor: chat.channelColor ?? 0,
  };
}

/**
 * Filtering before joining avoids a dangling separator when the size has no text. A count of 0
 * does have one: "User group · 0 members".
 */
function groupEntry(group: UserGroup): AudienceEntry {
  const { svgIcon, svgIconClass, avatarColor } = UserGroupUtils.userGroupToMentionMatch(group);
  return {
    kind: AudienceEntryKind.UserGroup,
    id: group.id,
    name: group.name,
    description: ['User group', UserGroupUtils.size(group.userCount)].filter(Boolean).join(' · '),
    svgIcon,
    svgIconClass,
    avatarColor,
    avatarShape: 'squircle',
  };
}

function personEntry(user: OrgUser): AudienceEntry {
  const { id, displayName = '', jobTitle, isConnectedUser, isGuestUser } = user;
  const { avatarUrl, avatarColor, statusSvg } = UserGroupUtils.userToMentionMatch(user);
  // Connected is tested first because a user can carry both marks; the other way round such a user
  // would be called a guest.
  const word = isConnectedUser ? 'Connected user' : isGuestUser ? 'Guest' : 'Person';
  return {
    kind: AudienceEntryKind.User,
    id,
    name: displayName,
    description: jobTitle ? `${word} · ${jobTitle}` : word,
    searchedText: personTexts(user).join(' '),
    avatarUrl,
    avatarColor,
    avatarShape: 'circle',
    isGuestUser,
    isConnectedUser,
    statusSvg,
  };
}
