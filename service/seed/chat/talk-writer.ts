/*
 * Turns scripted messages into stored ones in two phases. Writing resolves people, labels,
 * placeholders and times, sets read marks, creates threads with their chats, and gathers the
 * finished messages in a list shared by all chats. A thread is written by the same method as the
 * chat around it, one level deeper. Saving then sorts the whole list by time and inserts it,
 * together with files and mentions, so it has to follow the last write.
 */
import { randomUUID } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

import type { ChatMessage } from '@common/protocol/chat-records';
import type { User } from '@common/protocol/people-records';

import { Chat, insertChat } from '../../chat/chats/chat';
import { attachmentOf, listFiles } from '../../chat/files/chat-file';
import { mentionedIn, saveMentions } from '../../chat/messages/mentions';
import { insertMessage } from '../../chat/messages/message';
import { setReadMark } from '../../chat/reading/unread';
import { ServiceContext } from '../../core/context';
import { Calendar } from './calendar';
import { addDemoFile } from './demo-files';
import { DemoPeople } from './demo-people';
import { toDelta } from './old-format';
import { pastCall } from './past-call';
import { ScriptedMessage, readScreenplay } from './screenplay';

const TALK = join(import.meta.dirname, 'talk');
/**
 * The first group is the sign and the second the name, which may hold word characters, spaces and
 * hyphens. Braces around anything else stay plain text.
 */
const PLACEHOLDER = /\{([#@]?)([\w -]+)\}/g;
/**
 * In milliseconds. Seven messages written for the same minute still fit into it, at seconds 0, 9,
 * 18 and so on to 54. An eighth moves into the next minute.
 */
const PAUSE = 9_000;

/** Turns written conversations into messages, threads, reactions and unread marks. */
export class TalkWriter {
  private readonly groups: ReadonlyMap<string, string>;
  /**
   * Grows with each write and isn't emptied by saving, so saving is meant to happen once.
   */
  private readonly written: (readonly [Chat, ChatMessage])[] = [];

  constructor(
    private readonly context: ServiceContext,
    private readonly folder: string,
    private readonly calendar: Calendar,
    private readonly people: DemoPeople,
    private readonly channels: ReadonlyMap<string, Chat>,
  ) {
    // The groups of all orgs are read and kept by name alone, so a name has to be unique across
    // orgs to be mentioned reliably.
    const rows = context.db.all<{ id: string; name: string }>('SELECT id, name FROM user_groups');
    this.groups = new Map(rows.map(({ id, name }) => [name, id]));
  }

  /**
   * A chat without a talk file simply gets no messages from here.
   */
  writeFile(chat: Chat, talk: string): void {
    const path = join(TALK, this.folder, `${talk}.txt`);
    if (existsSync(path)) {
      this.write(chat, readScreenplay(readFileSync(path, 'utf8')));
    }
  }

  write(chat: Chat, script: readonly ScriptedMessage[]): void {
    const { db } = this.context;
    // Ids are drawn before the loop, so an answer can name a message that comes later in the
    // script. Labels have to be unique within a script, and a thread has its own set: its messages
    // can't answer those outside it. Messages without a label share the empty key, which is never
    // used for an id below.
    const ids = new Map(script.map((message) => [message.marks.get('as') ?? '', randomUUID()]));
    let last = 0;
    for (const scripted of script) {
      const { marks, reactions, thread, newFor } = scripted;
      // Two messages of the same minute need different times, in their order.
      const time = Math.max(this.calendar.timeOf(scripted.daysBack, scripted.clock).getTime(), last + PAUSE);
      const author = this.people.called(scripted.author);
      // The mark is set to the time of the message before, which makes this one the first unread.
      // Before the first message that is the start of 1970, so nothing counts as read. It has to
      // happen before the time moves on below.
      newFor.forEach((name) =>
        setReadMark(db, chat.id, this.people.called(name).id, new Date(last).toISOString()),
      );
      last = time;

      const text = this.withTokens(scripted.text);
      const label = marks.get('as');
      const answered = marks.get('re');
      const pinnedBy = marks.get('pinned');
      // A label that isn't in the script, as in re:deleted, gives a new id that belongs to no
      // message. Without text there is no text block, so a message can consist of cards alone.
      // Edits, pins and reactions are dated after the message, and reactions one minute apart to
      // keep their order: the second one comes two minutes after it.
      const message: ChatMessage = {
        id: (label && ids.get(label)) || randomUUID(),
        chatId: chat.id,
        userId: author.id,
        body: [
          ...(text
            ? [{ type: 'TextMessageBlock', text: marks.has('delta') ? toDelta(text) : text } as const]
            : []),
          ...scripted.cards.map(
            (card) => ({ type: 'IntegrationCardBlock', ...this.calendar.withTimes(card) }) as const,
          ),
        ],
        createdDateTime: new Date(time).toISOString(),
        ...(marks.has('edited') && { editedDateTime: new Date(time + 4 * 60_000).toISOString() }),
        ...(answered && { replyToMessageId: ids.get(answered) ?? randomUUID() }),
        ...this.appOf(author),
        ...(pinnedBy && {
          pinnedByUserId: this.people.called(pinnedBy).id,
          pinnedDateTime: new Date(time + 9 * 60_000).toISOString(),
        }),
        reactions: reactions.map(({ emoji, people }, index) => ({
          emoji,
          userIds: people.map((name) => this.people.called(name).id),
          emojiGroupTimestamp: new Date(time + (index + 1) * 60_000).toISOString(),
        })),
      };
      // Files go before a call: a message with both marks gets only its files.
      const files = marks.get('file');
      const withFiles = files
        ? this.withFiles(message, files)
        : this.withCall(chat, message, marks.get('call'));
      // The thread is created in the name of whoever writes first in it. The link goes both ways,
      // as the thread knows its parent message and the message gets the thread's id.
      const child = thread && this.threadOn(chat, message, thread.name, thread.messages[0]?.author ?? '');
      const stored = child ? { ...withFiles, childThreadId: child.id } : withFiles;
      this.written.push([chat, stored]);
      if (child) {
        this.write(child, thread.messages);
      }
    }
  }

  /** Stores all messages in the order of their times, on which the search relies. */
  save(): void {
    const { db } = this.context;
    const timeOf = ([, { createdDateTime }]: readonly [Chat, ChatMessage]) => Date.parse(createdDateTime);
    // Messages of the same time keep the order in which they were written, because the sort is
    // stable.
    for (const [chat, message] of this.written.toSorted((a, b) => timeOf(a) - timeOf(b))) {
      insertMessage(db, message);
      listFiles(db, message);
      const mentioned = mentionedIn(this.context, chat, message);
      if (mentioned.length > 0) {
        saveMentions(this.context, message, mentioned);
      }
    }
  }

  /** Messages of a bot belong to its app. */
  private appOf({ id }: User): Pick<ChatMessage, 'isBotMessage' | 'integrationId'> {
    // An app is recognised by its bot user. For anyone else the result is empty and adds nothing
    // to the message.
    const app = this.context.db.get<{ id: string }>('SELECT id FROM integrations WHERE bot_user_id = ?', id);
    return app ? { isBotMessage: true, integrationId: app.id } : {};
  }

  /** Adds the named files to a message. Names are separated by colons. */
  private withFiles(message: ChatMessage, names: string): ChatMessage {
    const files = names.split(':').map((name) => addDemoFile(this.context.db, message, name));
    return { ...message, fileIds: files.map(({ id }) => id), attachments: files.map(attachmentOf) };
  }

  /** Turns a message into that of a call: its minutes and those who were in it, separated by colons. */
  private withCall(chat: Chat, message: ChatMessage, call: string | undefined): ChatMessage {
    // The reader keeps everything after the first colon, so call:30:ann:ben arrives as 30:ann:ben,
    // which is 30 minutes and two people. Without the mark there are no minutes, and the message
    // comes back as it was.
    const [minutes, ...names] = call?.split(':') ?? [];
    const userIds = names.map((name) => this.people.called(name).id);
    return minutes ? pastCall(this.context, chat, message, Number(minutes), userIds) : message;
  }

  private threadOn(chat: Chat, message: ChatMessage, name: string, author: string): Chat {
    return insertChat(this.context.db, {
      id: randomUUID(),
      orgId: chat.orgId,
      spaceId: chat.spaceId,
      type: 'Thread',
      parentId: chat.id,
      parentMessageId: message.id,
      createdBy: this.people.called(author).id,
      createdAt: message.createdDateTime,
      details: { name, channelColor: 0 },
    });
  }

  /**
   * Replaces `{ann}`, `{#pricing}`, `{@Launch crew}`, `{channel}` and `{release}` by the tokens and texts of
   * messages.
   */
  private withTokens(text: string): string {
    // A name that isn't found leaves its placeholder in the text as written, so a typing error
    // shows up in the demo. The words release and channel come before people of that name.
    return text.replace(PLACEHOLDER, (source, sign: string, name: string) => {
      if (sign === '#') {
        const channel = this.channels.get(name);
        return channel ? `<#${channel.id}|${name}>` : source;
      }
      if (sign === '@') {
        const group = this.groups.get(name);
        return group ? `<@usergroup:${group}|${name}>` : source;
      }
      if (name === 'release') {
        return this.calendar.release;
      }
      const user = this.people.find(name);
      return name === 'channel' ? '<@channel>' : user ? `<@${user.id}|${user.fullName}>` : source;
    });
  }
}
