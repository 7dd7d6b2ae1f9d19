import type { ChatMessage } from '@common/protocol/chat-records';

import { inChat, inFolder, libraryFile, noteDeleted, noteFile } from '../../audit/file-log';
import { Call, Endpoints } from '../../core/endpoints';
import { isFlag, isIdList, isText, readFields, required, requiredField } from '../../core/fields';
import { badRequest, forbidden } from '../../core/http-error';
import { offset, pageSize } from '../../core/paging';
import { tellUsers } from '../../core/work';
import { withLibraryFiles } from '../../library/library-entries';
import { LibrarySight } from '../../library/library-sight';
import { followMessage, followReactions } from '../activity/activity-changes';
import { callNamedBots } from '../apps/bot-mentions';
import { WITH_THREADS } from '../chats/chat';
import { OpenChat, mayPin, mayPost, requireChat } from '../chats/chat-access';
import { nextTime, normalizedTime } from '../clock';
import { attachmentOf, filesToAttach, listFiles } from '../files/chat-file';
import { linkedAttachments, listLinks } from '../files/library-links';
import { memberIdsOf } from '../members/members';
import { mayForceNotification } from '../notifications/force';
import { chatPaths } from '../paths';
import { messagePage } from '../queries';
import { announceUnread, readersOf } from '../reading/unread';
import { mentionedAfterEdit, saveMentions } from './mentions';
import { findMessages, requireMessage, saveEditedMessage, saveMessage } from './message';
import { announceChangedMessage, contentOf, deleteMessage, isWrittenBody, postMessage } from './posting';

const MESSAGES = chatPaths('/messages');
const MESSAGE = chatPaths('/messages/:messageId');

/** Pages would need many seconds to draw a message with thousands of them. */
const MOST_FILES = 1000;
const MOST_REACTIONS = 200;

interface OpenMessage extends OpenChat {
  readonly message: ChatMessage;
}

function open(call: Call<'chatId' | 'messageId'>): OpenMessage {
  const chat = requireChat(call, call.params.chatId);
  return { ...chat, message: requireMessage(call.context.db, chat.chat.id, call.params.messageId) };
}

/** Opens a message for a change, which only its author may make. */
function openOwn(call: Call<'chatId' | 'messageId'>): OpenMessage {
  const opened = open(call);
  if (opened.message.userId !== call.caller.userId) {
    throw forbidden('Only its author may do this.');
  }
  return opened;
}

const members = ({ context }: Call, { chat }: OpenChat) => memberIdsOf(context, chat.membersId);

export function messageRoutes(on: Endpoints): void {
  on.get(MESSAGES, (call) => {
    const { chat } = requireChat(call, call.params.chatId);
    const { cursor, isAscending, size } = messagePage(call.query);
    const order = `ORDER BY created_at ${isAscending ? 'ASC' : 'DESC'} LIMIT ?`;
    const messages = cursor
      ? findMessages(
          call.context.db,
          `chat_id = ? AND created_at ${cursor.isLater ? '>' : '<'} ? ${order}`,
          chat.id,
          cursor.time,
          size,
        )
      : findMessages(call.context.db, `chat_id = ? ${order}`, chat.id, size);
    return withLibraryFiles(call, messages);
  });

  on.post(MESSAGES, (call) => {
    const opened = requireChat(call, call.params.chatId);
    const fields = readFields(call.body, {
      body: isWrittenBody,
      replyToMessageId: isText,
      fileIds: isIdList,
      libraryFileIds: isIdList,
      forceNotification: isFlag,
    });
    requireMayPost(call, opened, fields.forceNotification);
    const files = filesToAttach(call.context.db, opened.chat.id, call.caller.userId, fields.fileIds ?? []);
    const attachments = [
      ...files.map(attachmentOf),
      ...linkedAttachments(libraryFilesToAttach(call, fields.libraryFileIds), files.length),
    ];
    if (attachments.length > MOST_FILES) {
      throw badRequest('A message can carry at most 1,000 files.');
    }
    const message = postMessage(call, opened, {
      userId: call.caller.userId,
      body: contentOf(required(fields.body, 'body'), attachments.length > 0),
      replyToMessageId: fields.replyToMessageId,
      ...(files.length > 0 && { fileIds: files.map(({ id }) => id) }),
      ...(attachments.length > 0 && { attachments }),
      isForced: fields.forceNotification,
    });
    listFiles(call.context.db, message);
    listLinks(call.context.db, message);
    noteShared(call, opened, fields.libraryFileIds);
  });

  on.get(MESSAGE, (call) => withLibraryFiles(call, [open(call).message])[0]);

  const neighbours = { previous: '< ? ORDER BY created_at DESC', next: '> ? ORDER BY created_at' };
  for (const [side, condition] of Object.entries(neighbours)) {
    on.get(chatPaths(`/messages/:messageId/${side}`), (call) => {
      const { message } = open(call);
      const nearby = findMessages(
        call.context.db,
        `chat_id = ? AND created_at ${condition} LIMIT ?`,
        message.chatId,
        message.createdDateTime,
        pageSize(call.query['take']),
      );
      return withLibraryFiles(call, nearby);
    });
  }

  on.put(MESSAGE, (call) => {
    const opened = openOwn(call);
    const { chat, message } = opened;
    const { context } = call;
    // An edit needs the right to post: it could say anything new, and mention people.
    requireMayPost(call, opened);
    const body = requiredField(call.body, 'body', isWrittenBody);
    const edited: ChatMessage = {
      ...message,
      body: contentOf(body, Boolean(message.attachments?.length)),
      editedDateTime: nextTime(),
    };
    saveEditedMessage(context.db, edited);
    saveMentions(context, edited, mentionedAfterEdit(context, chat, message, edited));
    announceChangedMessage(call, chat, edited.id);
    announceUnread(call, chat, readersOf(context.db, chat.id), message.createdDateTime);
    followMessage(call, chat, edited.id);
    callNamedBots(call, opened, edited, message);
    return edited;
  });

  on.delete(MESSAGE, (call) => {
    const { chat, message } = openOwn(call);
    noteDeleted(call, chat, message.attachments);
    deleteMessage(call, chat, message);
  });

  reactionRoutes(on);
  pinRoutes(on);
}

/** Nobody shares what they can't see. */
function libraryFilesToAttach({ context, caller }: Call, ids: readonly string[] = []): readonly string[] {
  const sight = ids.length > 0 ? new LibrarySight(context, caller) : undefined;
  if (ids.some((id) => !sight?.findFile(id))) {
    throw badRequest('This file can’t be attached.');
  }
  return [...new Set(ids)];
}

function noteShared(call: Call, { chat }: OpenChat, libraryFileIds: readonly string[] = []): void {
  const sight = new LibrarySight(call.context, call.caller);
  for (const id of new Set(libraryFileIds)) {
    const file = sight.file(id);
    noteFile(call, {
      action: 'Shared',
      file: libraryFile(file),
      where: inChat(chat),
      from: inFolder(sight, file.folderId),
      isLinkedCopy: true,
    });
  }
}

export function requireMayPost(call: Call, opened: OpenChat, isForced = false): void {
  if (!mayPost(call.context, opened)) {
    throw forbidden('You may not post here.');
  }
  if (isForced && !mayForceNotification(call.context, call.caller, opened.access.role)) {
    throw forbidden('You may not notify people who snoozed their notifications.');
  }
}

const isEmojiCode = (value: unknown): value is string =>
  isText(value) && /^:[^\s:]{1,100}:(:[\w-]+:)?$/.test(value);

const withoutTone = (emoji: string) => emoji.replace(/:skin-tone-\d:$/, '');

function reactionRoutes(on: Endpoints): void {
  const path = chatPaths('/messages/:messageId/reactions');

  on.put(path, (call) => {
    const opened = open(call);
    const { message, channel } = opened;
    const { userId } = call.caller;
    // Threads follow their channel's setting.
    if (channel.type !== 'Direct' && channel.details.areReactionsEnabled === false) {
      throw forbidden('Reactions are switched off here.');
    }
    const fields = readFields(call.body, { emoji: isEmojiCode, emojiGroupTimestamp: isText });
    const emoji = required(fields.emoji, 'emoji');
    const emojiGroupTimestamp = normalizedTime(fields.emojiGroupTimestamp ?? '') ?? nextTime();
    const reactions = message.reactions ?? [];
    // All skin tones of an emoji count as one reaction.
    const isTaken = reactions.some(
      (reaction) => withoutTone(reaction.emoji) === withoutTone(emoji) && reaction.userIds.includes(userId),
    );
    if (isTaken) {
      return;
    }
    const same = reactions.find((reaction) => reaction.emoji === emoji);
    if (!same && reactions.length >= MOST_REACTIONS) {
      throw badRequest('This message has as many reactions as it can have.');
    }
    const changed: ChatMessage = {
      ...message,
      reactions: same
        ? reactions.map((one) => (one === same ? { ...one, userIds: [...one.userIds, userId] } : one))
        : [...reactions, { emoji, userIds: [userId], emojiGroupTimestamp }],
    };
    saveMessage(call.context.db, changed);
    tellUsers(call, members(call, opened), {
      type: 'TeamChatMessageReactionAdded',
      chatId: message.chatId,
      messageId: message.id,
      principalUserId: userId,
      emoji,
      emojiGroupTimestamp: same?.emojiGroupTimestamp ?? emojiGroupTimestamp,
    });
    if (userId !== message.userId) {
      followReactions(call, opened.chat, changed, true);
    }
  });

  on.delete(path, (call) => {
    const opened = open(call);
    const { message } = opened;
    const { userId } = call.caller;
    const emoji = required(call.query['emoji'], 'emoji');
    const reactions = message.reactions ?? [];
    if (!reactions.some((one) => one.emoji === emoji && one.userIds.includes(userId))) {
      return;
    }
    const changed: ChatMessage = {
      ...message,
      reactions: reactions
        .map((one) =>
          one.emoji === emoji ? { ...one, userIds: one.userIds.filter((id) => id !== userId) } : one,
        )
        .filter(({ userIds }) => userIds.length > 0),
    };
    saveMessage(call.context.db, changed);
    tellUsers(call, members(call, opened), {
      type: 'TeamChatMessageReactionRemoved',
      chatId: message.chatId,
      messageId: message.id,
      principalUserId: userId,
      emoji,
    });
    if (userId !== message.userId) {
      followReactions(call, opened.chat, changed, false);
    }
  });
}

function pinRoutes(on: Endpoints): void {
  const path = chatPaths('/messages/:messageId/pin');

  const openToPin = (call: Call<'chatId' | 'messageId'>): OpenMessage => {
    const opened = open(call);
    if (!mayPin(call.context, opened)) {
      throw forbidden('You may not pin here.');
    }
    return opened;
  };

  on.post(path, (call) => {
    const opened = openToPin(call);
    const pin = { pinnedByUserId: call.caller.userId, pinnedDateTime: nextTime() };
    saveMessage(call.context.db, { ...opened.message, ...pin });
    tellUsers(call, members(call, opened), {
      type: 'MessagePinned',
      chatId: opened.chat.id,
      messageId: opened.message.id,
      ...pin,
    });
  });

  on.delete(path, (call) => {
    const opened = openToPin(call);
    const message: ChatMessage = { ...opened.message, pinnedByUserId: null, pinnedDateTime: null };
    saveMessage(call.context.db, message);
    tellUsers(call, members(call, opened), {
      type: 'MessageUnpinned',
      chatId: message.chatId,
      messageId: message.id,
    });
  });

  /** Lists pinned messages; those of a channel include the pins in its threads. */
  on.get(chatPaths('/pinnedmessages'), (call) => {
    const { chat } = requireChat(call, call.params.chatId);
    const { $top, $skip, $orderBy = 'PinnedDateTime desc' } = call.query;
    if ($orderBy !== 'PinnedDateTime desc') {
      throw badRequest('Pinned messages come in the order of pinning, newest first.');
    }
    const pinned = findMessages(
      call.context.db,
      `pinned_at IS NOT NULL AND chat_id IN (${WITH_THREADS}) ORDER BY pinned_at DESC LIMIT ?2 OFFSET ?3`,
      chat.id,
      pageSize($top),
      offset($skip),
    );
    return withLibraryFiles(call, pinned);
  });
}
