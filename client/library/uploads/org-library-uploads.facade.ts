/*
 * Takes files for a library folder, sends them in pieces and keeps a row for each until it is done
 * or taken away. upload() adds the rows and queues attempts; an attempt initiates, sends and
 * finalizes, after which the row waits in Processing for a server event. The visible rows and
 * conflicts are in the signal state, while the file and the abort controller are in a private map
 * under the same local id. Failures become a conflict to answer, a final refusal or a network
 * error that can be retried. Going offline fails what is being sent, and coming back asks about
 * what is still awaited.
 */
import { Service, computed, inject, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { BaseFacade } from '@client/core/facade/base-facade';
import { Feedback } from '@client/core/feedback/feedback';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { retryWhileBusy } from '@client/core/http/retry-while-busy';
import { AsSender, Senders } from '@client/core/http/senders';
import { LoggerService } from '@client/core/logging/logger.service';
import { ServerEvents } from '@client/core/socket/server-events';
import { PromiseUtils } from '@client/core/utils/async/promise-utils';
import { StringUtils } from '@client/core/utils/string-utils';
import { LeaveGuard } from '@client/core/window/leave-guard';
import { LibraryFilesApi } from '@client/files/api/library-files-api';
import { LibraryFileStore } from '@client/files/library-store/library-file-store';
import { FilePieces } from '@client/files/uploads/file-pieces';
import { LIBRARY_FILE_SIZE_LIMIT, allowedName } from '@common/library/library-rules';
import { LibraryConflictPolicy } from '@common/protocol/library-records';

import { LibraryApi } from '../api/library-api';
import { readLibraryError } from '../api/library-errors';
import { OrgLibraryFacade } from '../state/org-library.facade';
import { folderKey } from '../tree/folder-tree';
import { LibraryConflictChoice, LibraryUploadConflict, LibraryUploadRow } from './upload-row';

/**
 * Holds within one call of upload(), since each call has a pool of its own. Retries and answered
 * conflicts start outside it.
 */
const FILES_AT_A_TIME = 2;
const PIECES_AT_A_TIME = 3;
const TOAST_DELAY_MS = 1000;

interface OrgLibraryUploadsState {
  /** In the order of adding. */
  readonly rows: readonly LibraryUploadRow[];
  /** The oldest first. */
  readonly conflicts: readonly LibraryUploadConflict[];
  /**
   * Grows with each conflict and doesn't shrink as they are answered. It falls back to 0 when none
   * is left.
   */
  readonly conflictBatchSize: number;
}

/** The data of an upload that its row doesn't show. */
interface UploadSource {
  /**
   * Kept after a failure, so that a retry can send the file again from the start.
   */
  readonly file: File;
  /**
   * Chosen when the file is added, and used for initiating, for the pieces and for finalizing, in
   * retries too.
   */
  readonly asSender: AsSender;
  /** Ends the attempt that is running. */
  attempt?: AbortController;
  /** The version that the upload replaces; 0 for a new file. */
  versionBefore: number;
}

/** Uploads files into folders of the library, and remembers what the person has to decide or to repeat. */
@Service()
export class OrgLibraryUploadsFacade extends BaseFacade<OrgLibraryUploadsState> {
  private readonly api = inject(LibraryApi);
  private readonly filesApi = inject(LibraryFilesApi);
  private readonly fileStore = inject(LibraryFileStore);
  private readonly pieces = inject(FilePieces);
  private readonly library = inject(OrgLibraryFacade);
  private readonly senders = inject(Senders);
  private readonly leaving = inject(LeaveGuard);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  readonly state = this.initState({ rows: [], conflicts: [], conflictBatchSize: 0 });
  readonly rows = this.state.rows;
  readonly conflicts = this.state.conflicts;
  readonly currentConflict = computed(() => this.conflicts()[0] ?? null);
  readonly conflictBatchSize = this.state.conflictBatchSize;
  /** The place of the current conflict among those that came together, from 1. */
  readonly conflictPosition = computed(() => this.conflictBatchSize() - this.conflicts().length + 1);

  /**
   * Keyed by localId. An entry lives as long as its row, and an attempt that finds none doesn't
   * start.
   */
  private readonly sources = new Map<string, UploadSource>();
  /** Files whose end was heard before the answer that ends their upload. */
  private readonly completedEarly = new Set<string>();
  /**
   * Not set back by reset(), so that a late step of an old upload can't meet a new row with the
   * same id.
   */
  private count = 0;
  private completedCount = 0;
  private toastTimer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    super();
    inject(ServerEvents).onHere({
      LibraryFileUploadCompleted: ({ fileId }) => {
        // Events name the file, not the row, so they find an upload once its initiation has been
        // answered.
        const row = this.runningRow(fileId);
        if (row?.status === 'Processing') {
          void this.complete(row.localId);
        } else if (row) {
          // The answer to finalize is still on its way. send() looks for this mark when it
          // arrives.
          this.completedEarly.add(fileId);
        }
      },
      LibraryFileUploadError: ({ fileId }) => {
        const row = this.runningRow(fileId);
        if (row) {
          this.fail(row.localId);
        }
      },
    });
  }

  /** Asks for the state of the uploads, since events about them have been missed. */
  override handleOnline(): void {
    untracked(this.rows)
      .filter(({ localId, status, fileId }) => {
        // A row can be Uploading without an attempt: after a 500 to a piece or to finalize it
        // stays so and waits for an event. If that event was missed, asking is the way to end it.
        const isRunning = this.sources.get(localId)?.attempt !== undefined;
        return fileId && (status === 'Processing' || (status === 'Uploading' && !isRunning));
      })
      .forEach((row) => void this.askFor(row));
  }

  /**
   * Rows in Processing are left alone, as all of their data has arrived. Files that still wait for
   * their turn fail too.
   */
  override handleOffline(): void {
    untracked(this.rows)
      .filter(({ status }) => status === 'Uploading')
      .forEach(({ localId }) => this.fail(localId));
  }

  override reset(): void {
    // Has to come before the map is cleared, which would lose the controllers.
    this.sources.forEach(({ attempt }) => attempt?.abort());
    this.sources.clear();
    this.completedEarly.clear();
    // Without this, a message about the uploads from before the reset could still appear.
    clearTimeout(this.toastTimer);
    this.completedCount = 0;
    super.reset();
  }

  /** The uploads into one folder. */
  rowsForFolder(folderId: string | null): readonly LibraryUploadRow[] {
    return this.rows().filter((row) => folderKey(row.folderId) === folderKey(folderId));
  }

  /** Begins to upload files, and returns at once. The rows show the progress. */
  upload(files: readonly File[], folderId: string | null): void {
    const asSender = this.senders.fixed();
    const added = files.map((file): LibraryUploadRow => {
      const localId = `upload-${++this.count}`;
      this.sources.set(localId, { file, asSender, versionBefore: 0 });
      // Such a row starts as Failed and gets no attempt. A file of exactly the limit passes.
      const isTooLarge = file.size > LIBRARY_FILE_SIZE_LIMIT;
      return {
        localId,
        folderId,
        fileName: allowedName(file.name),
        fileSize: file.size,
        mode: 'New',
        progress: 0,
        ...(isTooLarge ? { status: 'Failed', error: 'FileTooLarge' } : { status: 'Uploading' }),
      };
    });
    // The rows have to be in the state before the pool starts, because attempt() looks them up by
    // id.
    patchState(this.state, ({ rows }) => ({ rows: [...rows, ...added] }));
    // Functions rather than promises, so that an attempt begins when the pool gets to it.
    const attempts = added
      .filter(({ status }) => status === 'Uploading')
      .map(
        ({ localId }) =>
          () =>
            this.attempt(localId, 'Fail'),
      );
    void PromiseUtils.promisePool(attempts, FILES_AT_A_TIME);
  }

  /** Ends an upload. */
  cancel(localId: string): void {
    this.remove(localId);
  }

  /** Takes a failed upload off the list. */
  dismiss(localId: string): void {
    this.remove(localId);
  }

  /**
   * Repeats network failures only, since a file that is too large or of a refused type would fail
   * again. A replacement stays one, without a second question. A file that was to be kept beside
   * the other has the mode New, so it is sent with 'Fail' and its name may be asked about again.
   */
  retry(localId: string): void {
    const row = this.row(localId);
    if (row?.status === 'Failed' && row.error === 'Network') {
      this.restart(localId, {});
      void this.attempt(localId, row.mode === 'Replace' ? 'Replace' : 'Fail');
    }
  }

  resolveConflict(localId: string, choice: LibraryConflictChoice): void {
    // Comes first, so that the next conflict moves up whatever the choice is.
    this.dropConflict(localId);
    if (choice === 'Skip') {
      this.remove(localId);
    } else if (this.row(localId)) {
      // 'KeepBoth' leads to the mode New, while the choice itself goes to the service as the
      // policy.
      this.restart(localId, { mode: choice === 'Replace' ? 'Replace' : 'New' });
      void this.attempt(localId, choice);
    }
  }

  private restart(localId: string, changes: Partial<LibraryUploadRow>): void {
    // The ids have to go: attempt() turns away a row with an uploadId, and events for the old file
    // must not find this one.
    this.change(localId, {
      status: 'Uploading',
      progress: 0,
      error: undefined,
      uploadId: undefined,
      fileId: undefined,
      ...changes,
    });
  }

  /** One try to bring a file to the service. It never rejects, and touches the row no more once it is aborted. */
  private async attempt(localId: string, onConflict: LibraryConflictPolicy): Promise<void> {
    const row = this.row(localId);
    const source = this.sources.get(localId);
    // The row may have failed and been started again while it was waiting for its turn.
    if (!row || !source || row.status !== 'Uploading' || row.uploadId || source.attempt) {
      return;
    }
    const attempt = new AbortController();
    // Set before the first await, so that a second call for the same row sees it and turns back.
    source.attempt = attempt;
    try {
      await this.leaving.during(this.send(row, source, onConflict, attempt.signal));
    } catch (error) {
      // Whoever aborted has already failed, restarted or removed the row, so the error of the old
      // attempt no longer counts.
      if (!attempt.signal.aborted) {
        this.onFailure(localId, error);
      }
    } finally {
      // A retry may have put its own controller here while this attempt was ending. Clearing that
      // one would make the retry look as if it weren't running.
      if (source.attempt === attempt) {
        source.attempt = undefined;
      }
    }
  }

  private async send(
    { localId, folderId, fileName }: LibraryUploadRow,
    source: UploadSource,
    onConflict: LibraryConflictPolicy,
    signal: AbortSignal,
  ): Promise<void> {
    const { file, asSender } = source;
    const { size: totalSize, type } = file;
    // The browser leaves the type empty if it doesn't know it, and then mimeType isn't sent at
    // all.
    const body = { fileName, totalSize, ...(type && { mimeType: type }), folderId, onConflict };
    const { uploadId, fileId } = await retryWhileBusy(() =>
      asSender(() => this.api.initiateLibraryFileUpload(body)),
    );
    // The initiation doesn't get the signal, so its answer can come after an abort. Stopping here
    // keeps its ids out of a row that has failed or begun anew.
    signal.throwIfAborted();
    // Read before any piece is sent, so that askFor() can tell the old version from the new. If
    // the store has version 3, a completed file at 3 is still the old one, and 4 is the result of
    // this upload.
    source.versionBefore = untracked(this.fileStore.fileMap).get(fileId)?.version ?? 0;
    // From here on, server events can find the row by its fileId.
    this.change(localId, { uploadId, fileId });
    await this.pieces.send(
      file,
      {
        sendPiece: (...piece) => asSender(() => this.api.uploadLibraryFileChunk(uploadId, ...piece)),
        finalize: () => asSender(() => this.api.finalizeLibraryFileUpload(uploadId)),
      },
      {
        lanes: PIECES_AT_A_TIME,
        signal,
        // Turns 0 to 100 into 0 to 1. A report after an abort is dropped, as it would overwrite
        // the progress of a retry.
        onProgress: (percent) => !signal.aborted && this.change(localId, { progress: percent / 100 }),
      },
    );
    // An error event may have failed the row during the last request, and it must not go back to
    // Processing.
    signal.throwIfAborted();
    this.change(localId, { status: 'Processing', progress: 1 });
    // delete() tells whether the end was heard early, and removes the mark in the same step.
    if (this.completedEarly.delete(fileId)) {
      void this.complete(localId);
    }
  }

  private onFailure(localId: string, error: unknown): void {
    const { status, code, body } = readLibraryError(error);
    // Read anew, because the row that send() was given is a copy from before the ids were known.
    const { uploadId, fileName = '' } = this.row(localId) ?? {};
    if (status === 409 && code === 'NameConflict') {
      const { suggestedName = fileName, linkedCopyCount, isFolder } = body ?? {};
      this.change(localId, { status: 'Conflict' });
      // Both change in one patch, since the position is computed from the two together.
      patchState(this.state, ({ conflicts, conflictBatchSize }) => ({
        conflicts: [...conflicts, { localId, fileName, suggestedName, linkedCopyCount, isFolder }],
        conflictBatchSize: conflictBatchSize + 1,
      }));
    } else if (code === 'FileTooLarge' || code === 'FileTypeNotAllowed') {
      this.change(localId, { status: 'Failed', error: code });
    } else if (!uploadId || status !== 500) {
      this.logger.error('[OrgLibraryUploadsFacade] Upload failed', error);
      this.fail(localId);
    }
    // If the service has given the upload up, an event says so.
  }

  /**
   * The status matters because a failed row keeps its fileId, and a late event must not bring it
   * back.
   */
  private runningRow(id: string): LibraryUploadRow | undefined {
    return untracked(this.rows).find(
      ({ fileId, status }) => fileId === id && (status === 'Processing' || status === 'Uploading'),
    );
  }

  private async askFor({ localId, fileId = '' }: LibraryUploadRow): Promise<void> {
    // Checked again after the request: meanwhile an event may have ended the upload, or a retry
    // may have given the row another file id.
    const isWaiting = () => {
      const row = this.row(localId);
      return row?.fileId === fileId && (row.status === 'Processing' || row.status === 'Uploading');
    };
    try {
      const { uploadStatus, version } = await this.filesApi.getLibraryFile(fileId);
      // Completed alone proves nothing for a replacement, as the old version is complete as well.
      // If the version isn't newer, the row goes on waiting.
      const isNew = version > (this.sources.get(localId)?.versionBefore ?? 0);
      if (isWaiting() && uploadStatus === 'Completed' && isNew) {
        await this.complete(localId);
      } else if (isWaiting() && uploadStatus === 'InError') {
        this.fail(localId);
      }
    } catch (error) {
      // After other failures the question is repeated at the next return online.
      if (isWaiting() && isHttpErrorResponse(error) && error.status === 404) {
        this.fail(localId);
      }
    }
  }

  /** The row makes room for the file itself as soon as the listing has it. */
  private async complete(localId: string): Promise<void> {
    const row = this.row(localId);
    // An event and the answer to askFor() can both report the same end. The status is set before
    // the first await, so the second call stops here and the file is counted once.
    if (!row || row.status === 'Completed') {
      return;
    }
    this.change(localId, { status: 'Completed' });
    this.completedCount++;
    // Each completion starts the delay again, so files that end less than a second apart share one
    // message with their total.
    clearTimeout(this.toastTimer);
    this.toastTimer = setTimeout(() => {
      const count = this.completedCount;
      this.completedCount = 0;
      this.feedback.showSuccess(`Uploaded ${StringUtils.count(count, 'file')}`);
    }, TOAST_DELAY_MS);
    // The row goes after the refresh, so that the file doesn't vanish from the folder in between.
    await this.library.refreshFolder(row.folderId);
    this.remove(localId);
  }

  /**
   * Aborting comes first, so that the running attempt ends without handling its own error.
   * 'Network' stands for every cause that leads here, and is the error that retry() accepts.
   */
  private fail(localId: string): void {
    this.abort(localId);
    this.change(localId, { status: 'Failed', error: 'Network' });
  }

  private abort(localId: string): void {
    const source = this.sources.get(localId);
    source?.attempt?.abort();
    if (source) {
      // Cleared at once rather than when the old attempt ends, so that a retry can start right
      // away.
      source.attempt = undefined;
    }
  }

  /**
   * Works for a row in any status and does nothing for an unknown id, so complete() may call it
   * after the person has already taken the row away.
   */
  private remove(localId: string): void {
    this.abort(localId);
    this.sources.delete(localId);
    this.dropConflict(localId);
    patchState(this.state, ({ rows }) => ({ rows: rows.filter((row) => row.localId !== localId) }));
  }

  private dropConflict(localId: string): void {
    patchState(this.state, ({ conflicts, conflictBatchSize }) => {
      const left = conflicts.filter((conflict) => conflict.localId !== localId);
      // The size stays while conflicts are open: with one of two answered, the place is 2 - 1 + 1
      // = 2 of 2. If another comes then, it is 3 - 2 + 1 = 2 of 3.
      return { conflicts: left, conflictBatchSize: left.length ? conflictBatchSize : 0 };
    });
  }

  private row(localId: string): LibraryUploadRow | undefined {
    return untracked(this.rows).find((row) => row.localId === localId);
  }

  /**
   * Does nothing if the row is gone, so late steps needn't check. A field given as undefined is
   * overwritten, which restart() uses to clear the ids.
   */
  private change(localId: string, changes: Partial<LibraryUploadRow>): void {
    patchState(this.state, ({ rows }) => ({
      rows: rows.map((row) => (row.localId === localId ? { ...row, ...changes } : row)),
    }));
  }
}
