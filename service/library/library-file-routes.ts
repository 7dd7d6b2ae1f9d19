/*
 * Registers the endpoints for single library files: details, renaming and moving, deletion,
 * content, thumbnail, preview and the record of access. Reading the content goes through open,
 * which checks the folder and, if a message is named, also the chat that holds the copy. Its
 * result is handed to note, so the log names the place through which the file was reached. Changes
 * check the right to manage first, then write, then tell the readers of the file and of the
 * folders concerned.
 */
import { splitFileExtension } from '@common/library/library-rules';
import type { ChatFile } from '@common/protocol/chat-records';
import type { LibraryFileDetail } from '@common/protocol/library-records';

import { FilePlace, inChat, inFolder, libraryFile, noteAccess, noteFile } from '../audit/file-log';
import { requireChat } from '../chat/chats/chat-access';
import { Call, Endpoints } from '../core/endpoints';
import { isOneOf, isText, orNull, readFields, required } from '../core/fields';
import { badRequest, found } from '../core/http-error';
import { sendFile } from '../files/transfer';
import '../files/views/file-views';
import { findView } from '../files/views/stored-views';
import { changeBy, recordsFor, sightOf } from './folder-routes';
import { StoredLibraryFile, libraryFileById, saveLibraryFile } from './library';
import { readersOf, tellContentsChanged, tellFileChanged } from './library-events';
import { fileRecord } from './library-records';
import { linkedCopiesOf } from './linked-copies';
import { nameIn, requireFree } from './names';
import { nothingThere, refusal } from './refusals';

const isIntent = isOneOf('view', 'download', 'inline');

/** The files of the library: what is known of them, their content, and all changes to them. */
export function libraryFileRoutes(on: Endpoints): void {
  on.get('/files/:fileId', detail);

  on.patch('/files/:fileId', (call) => {
    const { db } = call.context;
    const fields = readFields(call.body, { fileName: isText, folderId: orNull(isText) });
    const sight = sightOf(call);
    const before = sight.file(call.params.fileId);
    sight.requireManaged(before.folderId);
    const fileName = fields.fileName === undefined ? before.facts.fileName : nameIn(fields.fileName);
    const folderId = fields.folderId === undefined ? before.folderId : fields.folderId;
    // The new name must keep the extension of the old one, so "plan.pdf" can become "report.pdf"
    // but not "report.docx".
    if (splitFileExtension(fileName).extension !== splitFileExtension(before.facts.fileName).extension) {
      throw refusal('ExtensionChanged');
    }
    // The right to manage is needed in the folder the file leaves and in the one it enters, so
    // both are checked before anything is written.
    sight.requireManaged(folderId);
    requireFree(db, before.orgId, folderId, fileName, before.id);
    // Readers of the old folder are collected before the save and joined below with those of the
    // new one. People who lose sight of the file by the move hear of it too, and the Set keeps
    // anyone from being told twice.
    const readers = new Set(readersOf(call, before.orgId, before.folderId));
    saveLibraryFile(db, { ...before, folderId, facts: { ...before.facts, fileName }, ...changeBy(call) });
    const isMoved = folderId !== before.folderId;
    const isRenamed = fileName !== before.facts.fileName;
    // A request that changes neither name nor folder leaves no log entry. One that changes both is
    // logged as 'Moved', with the old folder and the former name in the same entry.
    if (isMoved || isRenamed) {
      noteFile(call, {
        action: isMoved ? 'Moved' : 'Updated',
        file: { id: before.id, fileName },
        where: inFolder(sight, folderId),
        ...(isMoved && { from: inFolder(sight, before.folderId) }),
        ...(isRenamed && { formerName: before.facts.fileName }),
      });
    }
    readersOf(call, before.orgId, folderId).forEach((userId) => readers.add(userId));
    tellFileChanged(call, before.orgId, [...readers], before.id);
    tellContentsChanged(call, before.orgId, before.folderId, folderId);
  });

  on.delete('/files/:fileId', (call) => {
    const sight = sightOf(call);
    const file = sight.file(call.params.fileId);
    const { id, orgId, folderId } = file;
    sight.requireManaged(folderId);
    // Logged from the record that was read before the row goes.
    noteFile(call, { action: 'Deleted', file: libraryFile(file), where: inFolder(sight, folderId) });
    call.context.db.run('DELETE FROM library_files WHERE id = ?', id);
    // The folder outlives the file, so its readers can still be worked out after the delete.
    tellFileChanged(call, orgId, readersOf(call, orgId, folderId), id, true);
    tellContentsChanged(call, orgId, folderId);
  });

  on.get('/files/:fileId/content', (call) => {
    const { file, copyIn } = open(call);
    const { intent } = call.query;
    // The intent may be left out, but an unknown one is refused before anything is logged or sent.
    if (intent !== undefined && !isIntent(intent)) {
      throw badRequest('There is no such intent.');
    }
    note(call, intent, { file, copyIn });
    return sendFile(call.reply, call.context.db, file.contentId, file.facts);
  });

  on.get('/files/:fileId/thumb', async (call) => {
    const { file } = open(call);
    const { db, views } = call.context;
    // Views are looked up by the id of the content, not by that of the library file, so the id is
    // replaced here.
    const viewed = { ...file.facts, id: file.contentId };
    // Facts found while the picture is made are stored with the file, except for previewStatus,
    // which is taken out first.
    const keep = ({ previewStatus: _status, ...fields }: Partial<ChatFile>) => keepFacts(call, file, fields);
    const thumbnail = views.has(viewed) ? await views.thumbnailOf(viewed, keep) : undefined;
    // The rights may have changed while the picture was made.
    if (!thumbnail || !libraryFileById(db, file.id)) {
      throw nothingThere();
    }
    call.reply.type('image/webp');
    return thumbnail;
  });

  on.get('/files/:fileId/preview', (call) => {
    const opened = open(call);
    const preview = findView(call.context.db, opened.file.contentId, 'preview');
    call.reply.type('application/pdf');
    const content = found(preview, 'This file has no preview.');
    // Logged after the preview was found, so a file without one leaves no entry of being viewed.
    note(call, 'view', opened);
    return content;
  });

  on.post('/files/:fileId/recordAccess', (call) => {
    const { intent, messageId } = readFields(call.body, { intent: isIntent, messageId: isText });
    // open runs before anything is logged, so nobody can record access to a file that they can't
    // open.
    note(call, required(intent, 'intent'), open(call, messageId));
  });
}

interface OpenedFile {
  readonly file: StoredLibraryFile;
  /** The chat through whose copy it was opened. */
  readonly copyIn?: FilePlace;
}

/** Opened through a message, a file needs one that the caller can read and that carries it, besides its folder. */
function open(call: Call<'fileId'>, messageId = call.query['messageId']): OpenedFile {
  const { db } = call.context;
  // The folder is checked even if a message is named: being in the chat doesn't open a file whose
  // folder is closed to the caller.
  const file = sightOf(call).file(call.params.fileId);
  if (messageId !== undefined) {
    // The row must match both the message and this file, so a message that carries another file
    // doesn't count.
    const copy = db.get<{ chat_id: string }>(
      'SELECT chat_id FROM chat_files WHERE message_id = ? AND library_file_id = ?',
      messageId,
      file.id,
    );
    return { file, copyIn: inChat(requireChat(call, copy?.chat_id ?? '').chat) };
  }
  return { file };
}

/**
 * The chat of the copy takes precedence as the place; without one the file's folder is logged.
 * isLinkedCopy follows from the same value, so the two always agree.
 */
const note = (call: Call, intent: unknown, { file, copyIn }: OpenedFile) =>
  noteAccess(call, intent, {
    file: libraryFile(file),
    where: copyIn ?? inFolder(sightOf(call), file.folderId),
    isLinkedCopy: copyIn !== undefined,
  });

function keepFacts({ context }: Call, { id, contentId }: StoredLibraryFile, fields: Partial<ChatFile>): void {
  // The file is read again because this can run long after the request began. If its content was
  // replaced meanwhile the facts no longer fit and are dropped; if it was deleted nothing is
  // saved. Merging into the fresh record keeps a rename made in between.
  const file = libraryFileById(context.db, id);
  if (file?.contentId === contentId) {
    saveLibraryFile(context.db, { ...file, facts: { ...file.facts, ...fields } });
  }
}

function detail(call: Call<'fileId'>): LibraryFileDetail {
  const { sight, records } = recordsFor(call);
  const file = sight.file(call.params.fileId);
  // The list of copies depends on the caller, while the count may be higher; both are passed on,
  // so a client can tell that there are more.
  const { copies, count } = linkedCopiesOf(call.context.db, [file.id], call.caller.userId);
  return {
    ...fileRecord(file),
    path: sight.pathOf(file.folderId),
    lastModifiedDateTime: file.modifiedAt,
    lastModifiedByUserId: file.modifiedBy,
    accessSummary: records.accessSummary(file.folderId),
    linkedCopies: copies,
    linkedCopyCount: count,
  };
}
