import { Injector, Service, inject } from '@angular/core';

import { FileChunk } from '@client/core/api/chat/file-uploads-api';
import { UploadOptions } from '@client/core/http/base-api.service';
import { withRetry } from '@client/core/http/retry-context';
import { isRetryableError } from '@client/core/http/retry.interceptor';
import { PromiseUtils } from '@client/core/utils/async/promise-utils';
import { waitUntil } from '@client/core/utils/async/wait-until';
import { BrowserWindowService } from '@client/core/window/browser-window.service';
import { Lanes } from '@common/async/lanes';

import { AttachmentUtils } from '../records/attachment-utils';

/** After this time the service gives up an upload of which no piece has arrived. */
const LONGEST_OUTAGE_MS = 600_000;

/** The requests that bring one file to its place. Each may be sent more than once. */
export interface PieceRequests {
  readonly sendPiece: (chunk: FileChunk, options: UploadOptions) => Promise<unknown>;
  /** Says that all pieces are there. */
  readonly finalize: () => Promise<unknown>;
}

export interface PiecesOptions {
  /** How many pieces of this file are sent at the same time, at most. */
  readonly lanes: number;
  /** Aborts the upload, which then rejects. */
  readonly signal: AbortSignal;
  /** In whole percent; never falls. */
  readonly onProgress: (percent: number) => void;
}

/** Sends files in pieces, to chats, announcements and the library. */
@Service()
export class FilePieces {
  private readonly browserWindow = inject(BrowserWindowService);
  private readonly injector = inject(Injector);
  /** For all files together: browsers keep six connections to a host, and messages need some of them. */
  private readonly connections = new Lanes(3);

  /**
   * Whatever fails because of an outage is sent again, which is safe since the service stores a piece at the same place.
   * If a piece fails for good, the others are aborted, and the service learns that no more will come.
   */
  async send(
    file: File,
    { sendPiece, finalize }: PieceRequests,
    { lanes, signal, onProgress }: PiecesOptions,
  ): Promise<void> {
    const failure = new AbortController();
    const sent = new Map<number, number>();
    let progress = 0;
    const count = (chunkIndex: number, bytes: number) => {
      sent.set(chunkIndex, bytes);
      const percent = Math.round(([...sent.values()].reduce((sum, size) => sum + size, 0) / file.size) * 100);
      if (percent > progress) {
        progress = percent;
        onProgress(percent);
      }
    };
    const options = { context: withRetry(true), signal: AbortSignal.any([signal, failure.signal]) };
    const tasks = AttachmentUtils.chunkFile(file).map(({ chunkIndex, chunk }) => async () => {
      // Leaves out the bytes around the piece, which the request counts as well.
      const onProgress = (bytes: number) => count(chunkIndex, Math.min(bytes, chunk.size));
      const send = async () => {
        // Read here, which fails if the file was changed or deleted. The request would fail as if the line were cut.
        const content = new Blob([await chunk.arrayBuffer()]);
        await sendPiece({ chunkIndex, chunk: content }, { ...options, onProgress });
      };
      await this.throughOutages(() => this.connections.run(send), options.signal);
      count(chunkIndex, chunk.size);
    });
    try {
      await PromiseUtils.promisePool(tasks, lanes);
    } catch (error) {
      failure.abort();
      // The message may have been sent already. After a long outage the service has given up by itself.
      if (!signal.aborted && !isRetryableError(error)) {
        await finalize().catch(() => undefined);
      }
      throw error;
    }
    await this.throughOutages(finalize, signal);
  }

  /** Tries again, whether the page is offline or the service away, as long as that keeps the upload. */
  private async throughOutages(send: () => Promise<unknown>, signal: AbortSignal): Promise<void> {
    for (let end = Infinity; ;) {
      signal.throwIfAborted();
      try {
        await send();
        return;
      } catch (error) {
        end = Math.min(end, Date.now() + LONGEST_OUTAGE_MS);
        if (!isRetryableError(error) || Date.now() >= end) {
          throw error;
        }
        const aborted = new Promise((resolve) => signal.addEventListener('abort', resolve, { once: true }));
        await Promise.race([
          waitUntil(this.browserWindow.isOnline, end - Date.now(), this.injector),
          aborted,
        ]);
      }
    }
  }
}
