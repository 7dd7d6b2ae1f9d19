import { randomUUID } from 'node:crypto';

import { typeOf } from '@common/files/file-types';
import { LIBRARY_FILE_SIZE_LIMIT } from '@common/library/library-rules';
import type { ChatFile } from '@common/protocol/chat-records';
import type { StartedLibraryUpload } from '@common/protocol/library-records';

import { inFolder, libraryFile, noteFile } from '../audit/file-log';
import { nextTime } from '../chat/clock';
import { inBackground } from '../core/background';
import { ServiceContext } from '../core/context';
import { Call } from '../core/endpoints';
import { isCount, isOneOf, isText, readFields, required } from '../core/fields';
import { Work, ownWork, tellUsers } from '../core/work';
import { addContent, deleteContent, isWhole } from '../files/contents';
import '../files/views/file-views';
import { sightOf } from './folder-routes';
import { FileFacts, StoredLibraryFile, findLibraryFiles, libraryFileById, saveLibraryFile } from './library';
import { readersOf, tellContentsChanged, tellFileChanged } from './library-events';
import { NewFile, nameIn, placeFor, requireFree } from './names';
import { nothingThere, refusal } from './refusals';

const PATIENCE_MS = 24 * 60 * 60_000;
const CHECK_MS = 60 * 60_000;

interface Upload {
  readonly id: string;
  readonly fileId: string;
  readonly file: NewFile & Pick<FileFacts, 'mimeType' | 'fileSize'>;
}

/** Takes new files into the library. Nothing of one shows before all its pieces are there. */
export class LibraryUploads {
  private readonly timer: NodeJS.Timeout;

  constructor(private readonly context: ServiceContext) {
    this.timer = setInterval(() => void inBackground(() => this.clearUp()), CHECK_MS).unref();
    this.clearUp();
    // Goes on with the files at which the service was when it stopped.
    findLibraryFiles(context.db, `record ->> 'previewStatus' = 'Processing'`).forEach(
      (file) => void inBackground(() => this.look(file)),
    );
  }

  stop(): void {
    clearInterval(this.timer);
  }

  start(call: Call): StartedLibraryUpload {
    const { db } = call.context;
    const { orgId, userId } = call.caller;
    const fields = readFields(call.body, {
      fileName: isText,
      totalSize: isCount,
      mimeType: isText,
      folderId: isText,
      onConflict: isOneOf('Fail', 'Replace', 'KeepBoth'),
    });
    const { folderId = null, onConflict = 'Fail' } = fields;
    sightOf(call).requireManaged(folderId);
    const fileName = nameIn(fields.fileName);
    const fileSize = required(fields.totalSize, 'totalSize');
    if (fileSize > LIBRARY_FILE_SIZE_LIMIT) {
      throw refusal('FileTooLarge');
    }
    const { replaced } = placeFor(db, orgId, { folderId, fileName, onConflict });
    const [id, fileId] = [randomUUID(), replaced?.id ?? randomUUID()];
    const file = { folderId, fileName, onConflict, fileSize, mimeType: typeOf(fileName, fields.mimeType) };
    addContent(db, id);
    db.run(
      'INSERT INTO library_uploads (id, org_id, user_id, started_at, file_id, record) VALUES (?, ?, ?, ?, ?, ?)',
      id,
      orgId,
      userId,
      nextTime(),
      fileId,
      JSON.stringify(file),
    );
    return { uploadId: id, fileId };
  }

  /** The upload with this id. Only whoever has begun it may go on with it. */
  require({ caller }: Pick<Call, 'caller'>, uploadId: string): Upload {
    const row = this.context.db.get<{ file_id: string; record: string }>(
      'SELECT file_id, record FROM library_uploads WHERE id = ? AND user_id = ? AND org_id = ?',
      uploadId,
      caller.userId,
      caller.orgId,
    );
    if (!row) {
      throw nothingThere();
    }
    return { id: uploadId, fileId: row.file_id, file: JSON.parse(row.record) };
  }

  /** Puts the file into its folder, whose rules and names may have changed since the upload began. */
  finish(call: Call, uploadId: string): object | undefined {
    const { db, views } = call.context;
    // A client repeats the request if it has lost the first answer.
    if (findLibraryFiles(db, 'content_id = ? AND modified_by = ?', uploadId, call.caller.userId).length > 0) {
      return undefined;
    }
    const { id, fileId, file } = this.require(call, uploadId);
    const { fileSize, mimeType, folderId } = file;
    sightOf(call).requireManaged(folderId);
    if (!isWhole(db, id, fileSize)) {
      // Answered and not thrown, so that the pieces go.
      this.drop(id);
      call.reply.code(400);
      return { error_message: 'Some pieces of the file are missing.', code: 'IncompleteUpload' };
    }
    const { replaced } = placeFor(db, call.caller.orgId, file);
    if (replaced && replaced.id !== fileId) {
      // Somebody has taken the name meanwhile, and nobody has agreed to replace that file.
      requireFree(db, call.caller.orgId, folderId, file.fileName);
    }
    const stored = storeFile(call, fileId, id, file, { fileSize, mimeType });
    db.run('DELETE FROM library_uploads WHERE id = ?', id);
    noteFile(call, {
      action: stored.facts.version > 1 ? 'Updated' : 'Uploaded',
      file: libraryFile(stored),
      where: inFolder(sightOf(call), folderId),
    });
    if (views.has(viewedOf(stored))) {
      // Not awaited: making the thumbnail takes longer than the request may.
      void inBackground(() => this.look(stored, call.caller.userId));
    } else {
      tellUsers(call, [call.caller.userId], completionOf(stored));
    }
    return undefined;
  }

  /** Finds out what a file shows of itself, and tells whoever waits for that. */
  async look(file: StoredLibraryFile, waitingId?: string): Promise<void> {
    const { views } = this.context;
    const fields = await views.look(viewedOf(file));
    this.change(file, fields, (work) => waitingId && tellUsers(work, [waitingId], completionOf(file)));
    if (fields.previewStatus === 'Processing') {
      const converted = await views.convert(viewedOf(file));
      this.change(file, { ...converted, previewStatus: 'Ready' }, (work) =>
        tellUsers(work, readersOf(work, file.orgId, file.folderId), {
          type: 'LibraryFilePreviewStatusUpdated',
          orgId: file.orgId,
          fileId: file.id,
          previewStatus: 'Ready',
        }),
      );
    }
  }

  private change(
    { id, contentId }: StoredLibraryFile,
    fields: Partial<ChatFile>,
    tell: (work: Work) => unknown,
  ): void {
    if (this.context.views.isStopped) {
      return;
    }
    const { db } = this.context;
    db.transaction(() => {
      const work = ownWork(this.context);
      const file = libraryFileById(db, id);
      if (file?.contentId === contentId) {
        saveLibraryFile(db, { ...file, facts: { ...file.facts, ...fields } });
        tellFileChanged(work, file.orgId, readersOf(work, file.orgId, file.folderId), id);
        tellContentsChanged(work, file.orgId, file.folderId);
      }
      tell(work);
    });
  }

  private clearUp(): void {
    const { db } = this.context;
    const before = new Date(Date.now() - PATIENCE_MS).toISOString();
    db.transaction(() => {
      for (const { id } of db.all<{ id: string }>(
        'SELECT id FROM library_uploads WHERE started_at < ?',
        before,
      )) {
        this.drop(id);
      }
    });
  }

  private drop(id: string): void {
    deleteContent(this.context.db, id);
    this.context.db.run('DELETE FROM library_uploads WHERE id = ?', id);
  }
}

const viewedOf = ({ contentId, facts }: StoredLibraryFile) => ({ ...facts, id: contentId });

const completionOf = ({ id, orgId }: StoredLibraryFile) =>
  ({ type: 'LibraryFileUploadCompleted', orgId, fileId: id }) as const;

/**
 * Stores a file whose content is complete under `contentId`: as a new one, or as the next version of the one that it
 * replaces.
 */
export function storeFile(
  call: Call,
  fileId: string,
  contentId: string,
  wanted: NewFile,
  facts: Omit<FileFacts, 'fileName' | 'version' | 'hasThumbnail'> & Partial<Pick<FileFacts, 'hasThumbnail'>>,
): StoredLibraryFile {
  const { db } = call.context;
  const { orgId, userId } = call.caller;
  const { folderId } = wanted;
  const { fileName, replaced } = placeFor(db, orgId, wanted);
  const now = nextTime();
  const file: StoredLibraryFile = {
    id: replaced?.id ?? fileId,
    orgId,
    folderId,
    contentId,
    facts: {
      hasThumbnail: false,
      previewStatus: 'None',
      ...facts,
      fileName,
      version: (replaced?.facts.version ?? 0) + 1,
    },
    createdBy: replaced?.createdBy ?? userId,
    createdAt: replaced?.createdAt ?? now,
    modifiedBy: userId,
    modifiedAt: now,
  };
  saveLibraryFile(db, file);
  if (replaced) {
    deleteContent(db, replaced.contentId);
    tellFileChanged(call, orgId, readersOf(call, orgId, folderId), file.id);
  }
  tellContentsChanged(call, orgId, folderId);
  return file;
}
