/*
 * Builds the chats of one demo org in the database and then fills them with talk. Spaces and
 * channels are created first and remembered by name, because sections, group grants and the
 * placeholders in messages refer to them by those names. Direct messages are kept apart, each
 * paired with the name of its talk file. A single TalkWriter collects the messages of all chats
 * and stores them at the very end, so that they go in by time and not chat by chat.
 */
import { randomUUID } from 'node:crypto';

import { Chat, insertChat } from '../../chat/chats/chat';
import { grantGroups } from '../../chat/members/groups';
import { joinChat, joinSpace } from '../../chat/members/joining';
import { saveChatSettings } from '../../chat/notifications/chat-settings';
import { createSection, sectionsOf, setSectionChats } from '../../chat/sections/sections';
import { Space, insertSpace } from '../../chat/spaces/space';
import { Work } from '../../core/work';
import { usersOfOrg } from '../../people/users';
import { Calendar } from './calendar';
import { DemoPeople } from './demo-people';
import { supportHistory } from './history';
import { PLACES, SeedChannel, SeedPlaces, SeedSpace } from './places';
import { TalkWriter } from './talk-writer';

/**
 * The spaces and channels of a demo org with all that was ever said in them. Returns false for an org that has
 * no story.
 */
export function seedChats(work: Work, orgId: string, orgName: string): boolean {
  const places = PLACES[orgName];
  if (places) {
    new ChatSeed(work, orgId, places).run();
  }
  return places !== undefined;
}

class ChatSeed {
  private readonly calendar = new Calendar();
  private readonly people: DemoPeople;
  private readonly channels = new Map<string, Chat>();
  private readonly spaces = new Map<string, Space>();

  constructor(
    private readonly work: Work,
    private readonly orgId: string,
    private readonly places: SeedPlaces,
  ) {
    // The users are looked up here, so they have to be in the database before the seed is created.
    this.people = new DemoPeople(usersOfOrg(work.context, orgId));
  }

  run(): void {
    const { spaces, directMessages, sections, folder } = this.places;
    // Spaces have to come first: this fills the two maps from which sections and groups take their
    // ids.
    spaces.forEach((space) => this.addSpace(space));
    const directs = directMessages.map(({ people, talk }) => [talk, this.addDirectMessage(people)] as const);
    sections.forEach((section) => this.addSection(section));
    this.addGroups();

    // The writer reads the groups when it is created, but the channels from this map, so a talk
    // can mention a channel whose own talk is written later.
    const writer = new TalkWriter(this.work.context, folder, this.calendar, this.people, this.channels);
    // This channel gets its generated history in addition to its own talk file, if there is one.
    // Saving sorts the two into one another by time.
    const support = this.channels.get('support-desk');
    if (support) {
      writer.write(support, supportHistory());
    }
    [...this.channels, ...directs].forEach(([talk, chat]) => writer.writeFile(chat, talk));
    // Nothing that was written is stored as a message until this call.
    writer.save();
  }

  private idsOf(names: readonly string[]): string[] {
    return names.map((name) => this.people.called(name).id);
  }

  /**
   * What is left of the seed after channels and members are taken out becomes the details. The two
   * fixed settings come after it and win over values of the same name.
   */
  private addSpace({ channels, members, ...details }: SeedSpace): void {
    const space: Space = {
      id: randomUUID(),
      orgId: this.orgId,
      details: {
        ...details,
        groupsThatCanBrowsePublicChannels: 'EveryoneExceptGuests',
        groupsThatCanCreateChannels: 'EveryoneExceptGuests',
      },
    };
    const { context } = this.work;
    insertSpace(context.db, space);
    this.spaces.set(space.details.name, space);
    // The first name in the list is the owner, so the order of members matters. An empty list
    // gives no owner.
    joinSpace(this.work, space, this.idsOf(members.slice(0, 1)), { role: 'Owner' });
    joinSpace(this.work, space, this.idsOf(members));
    channels.forEach((channel) => this.addChannel(space, channel, members));
  }

  /**
   * A channel without members of its own takes those of the space. Channel names have to differ
   * across all spaces of the org, because the map keeps just one chat for each name. Where only
   * admins post, threads are opened to everyone, so that others can still answer.
   */
  private addChannel(space: Space, channel: SeedChannel, everybody: readonly string[]): void {
    const { name, purpose, color, isPrivate, members = everybody, mutedBy = [], onlyAdminsPost } = channel;
    const [owner, ...others] = this.idsOf(members);
    const chat = this.insert({
      type: isPrivate ? 'Private' : 'Public',
      spaceId: space.id,
      createdBy: owner ?? null,
      details: {
        name,
        purpose: purpose.replace('{release}', this.calendar.release),
        channelColor: color,
        areReactionsEnabled: true,
        isMandatory: false,
        autoMembership: name === 'announcements' || name === 'welcome',
        groupsThatCanPost: onlyAdminsPost ? 'AdminsAndModerators' : 'Everyone',
        groupsThatCanPin: 'Everyone',
        groupsThatCanPostInThreads: onlyAdminsPost ? 'Everyone' : null,
      },
    });
    joinChat(this.work, chat, this.idsOf(members.slice(0, 1)), { role: 'Owner' });
    joinChat(this.work, chat, others);
    this.channels.set(name, chat);
    for (const userId of this.idsOf(mutedBy)) {
      saveChatSettings(this.work.context.db, {
        userId,
        internalChatId: chat.id,
        notificationSetting: 'NoMessages',
      });
    }
  }

  private addDirectMessage(people: readonly string[]): Chat {
    const userIds = this.idsOf(people);
    // The ids are sorted for the key, so the same people give the same key in whatever order they
    // are named.
    const chat = this.insert({
      type: 'Direct',
      spaceId: null,
      createdBy: userIds[0] ?? null,
      peopleKey: userIds.toSorted().join(' '),
      details: { name: 'direct', channelColor: 0 },
    });
    joinChat(this.work, chat, userIds, { role: 'Contributor' });
    // A chat with the deploy bot goes to the apps section of the first person named, if that
    // person has one.
    if (people.includes('deploy')) {
      const { db } = this.work.context;
      const apps = sectionsOf(db, userIds[0] ?? '').find(({ isAppsSection }) => isAppsSection);
      if (apps) {
        setSectionChats(this.work, userIds[0] ?? '', apps, [chat.id]);
      }
    }
    return chat;
  }

  private insert(
    chat: Pick<Chat, 'type' | 'spaceId' | 'createdBy' | 'details'> & { readonly peopleKey?: string },
  ): Chat {
    // Chats are dated 400 days back by the calendar's count, so a script has to stay below that
    // for its messages to be younger than their chat.
    return insertChat(this.work.context.db, {
      ...chat,
      id: randomUUID(),
      orgId: this.orgId,
      parentId: null,
      parentMessageId: null,
      createdAt: this.calendar.timeOf(400, '09:00').toISOString(),
    });
  }

  private addSection({
    people,
    space,
    name,
    channels,
    isFirst,
    isCollapsed,
  }: SeedPlaces['sections'][number]) {
    const { db } = this.work.context;
    const spaceId = this.spaces.get(space)?.id;
    // Sections belong to a user, so each person named gets their own copy.
    for (const userId of this.idsOf(people)) {
      const id = createSection(this.work, userId, { type: 'Channel', spaceId, name });
      // Channels that aren't known are left out without an error.
      const chatIds = channels.flatMap((channel) => this.channels.get(channel)?.id ?? []);
      setSectionChats(this.work, userId, { id, type: 'Channel', spaceId }, chatIds);
      db.run('UPDATE sections SET is_collapsed = ? WHERE id = ?', Number(isCollapsed ?? false), id);
      // The new section takes place 0 and the user's others in this space move down by one: orders
      // 0, 1 and a new 2 become 1, 2 and 0. Of several such sections for one person, the last one
      // created ends on top.
      if (isFirst) {
        db.run(
          'UPDATE sections SET display_order = CASE id WHEN ?1 THEN 0 ELSE display_order + 1 END WHERE user_id = ?2 AND space_id = ?3',
          id,
          userId,
          spaceId ?? '',
        );
      }
    }
  }

  /** Gives the group of engineers access to the space, and lets all of them manage their channel. */
  private addGroups(): void {
    // If the space, the channel or the group is missing, nothing is granted. The role is raised
    // after the grant, since the update only changes rows that exist, and it covers every grant
    // the channel has by then.
    const { db } = this.work.context;
    const space = this.spaces.get('Product');
    const channel = this.channels.get('engineering');
    const group = db.get<{ id: string }>(
      `SELECT id FROM user_groups WHERE org_id = ? AND name = 'Engineering'`,
      this.orgId,
    );
    if (space && channel && group) {
      grantGroups(this.work, space, [group.id]);
      grantGroups(this.work, channel, [group.id]);
      db.run(`UPDATE group_grants SET role = 'Administrator' WHERE place_id = ?`, channel.id);
    }
  }
}
