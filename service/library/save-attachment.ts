import { randomUUID } from 'node:crypto';

import { LIBRARY_FILE_SIZE_LIMIT, allowedName } from '@common/library/library-rules';

import { continueHistory, inChat, inFolder, libraryFile, noteFile } from '../audit/file-log';
import { requireChat } from '../chat/chats/chat-access';
import { requireFile } from '../chat/files/chat-file';
import { linkToLibrary } from '../chat/files/library-links';
import { memberIdsOf } from '../chat/members/members';
import { requireMessage } from '../chat/messages/message';
import { inBackground } from '../core/background';
import { Call } from '../core/endpoints';
import { isOneOf, isText, readFields, required } from '../core/fields';
import { badRequest } from '../core/http-error';
import { tellUsers } from '../core/work';
import { moveContent } from '../files/contents';
import { sightOf } from './folder-routes';
import { LibraryUploads, storeFile } from './library-uploads';
import { nameIn } from './names';
import { nothingThere, refusal } from './refusals';

/** Moves a file from a message into the library. The message keeps a link to it. */
export function saveAttachment(call: Call, uploads: LibraryUploads): string {
  const { context } = call;
  const { db } = context;
  const fields = readFields(call.body, {
    chatId: isText,
    messageId: isText,
    chatFileId: isText,
    folderId: isText,
    onConflict: isOneOf('Fail', 'Replace', 'KeepBoth'),
  });
  const { folderId = null, onConflict = 'Fail' } = fields;
  const chatFileId = required(fields.chatFileId, 'chatFileId');
  sightOf(call).requireManaged(folderId);
  const { chat } = requireChat(call, required(fields.chatId, 'chatId'), () => refusal('ChatArchived'));
  const message = requireMessage(db, chat.id, required(fields.messageId, 'messageId'));
  const attachment = message.attachments?.find((one) => one.chatFileId === chatFileId);
  if (!attachment) {
    throw nothingThere();
  }
  if (attachment.libraryFileId) {
    throw refusal('AlreadyLinked');
  }
  const { record } = requireFile(db, chat.id, chatFileId);
  if (record.uploadStatus !== 'Completed') {
    throw badRequest('This file has not arrived yet.');
  }
  if ((record.fileSize ?? 0) > LIBRARY_FILE_SIZE_LIMIT) {
    throw refusal('FileTooLarge');
  }
  const contentId = randomUUID();
  moveContent(db, chatFileId, contentId);
  const file = storeFile(
    call,
    randomUUID(),
    contentId,
    { folderId, fileName: nameIn(allowedName(record.fileName)), onConflict },
    {
      mimeType: record.mimeType ?? '',
      fileSize: record.fileSize ?? 0,
      hasThumbnail: record.hasThumbnail,
      thumbnailWidth: record.thumbnailWidth,
      thumbnailHeight: record.thumbnailHeight,
      width: record.width,
      height: record.height,
      videoDurationInSeconds: record.videoDurationInSeconds,
      previewStatus: record.previewStatus === 'Ready' ? 'Ready' : 'None',
    },
  );
  if (record.previewStatus === 'Processing') {
    // Looks at the file again, since the work for the chat has lost it.
    void inBackground(() => uploads.look(file));
  }
  linkToLibrary(db, message, chatFileId, file.id);
  continueHistory(call, chatFileId, file.id);
  noteFile(call, {
    action: 'Moved',
    file: libraryFile(file),
    where: inFolder(sightOf(call), folderId),
    from: inChat(chat),
    ...(file.facts.fileName !== record.fileName && { formerName: record.fileName }),
  });
  tellUsers(call, memberIdsOf(context, chat.membersId), {
    type: 'MessageAttachmentChanged',
    orgId: chat.orgId,
    chatId: chat.id,
    messageId: message.id,
    chatFileId,
    libraryFileId: file.id,
  });
  return file.id;
}
