import { Service } from '@angular/core';

import { FileChunk } from '@client/core/api/chat/file-uploads-api';
import { UploadOptions } from '@client/core/http/base-api.service';
import { withRetry } from '@client/core/http/retry-context';
import { PromiseUtils } from '@client/core/utils/async/promise-utils';
import { Lanes } from '@common/async/lanes';

import { AttachmentUtils } from '../records/attachment-utils';

export interface PiecesOptions {
  /** How many pieces of this file are sent at the same time, at most. */
  readonly lanes: number;
  /** Aborts the upload, which then rejects. */
  readonly signal: AbortSignal;
  /** In whole percent; never falls. */
  readonly onProgress: (percent: number) => void;
}

/** Sends files in pieces. */
@Service()
export class FilePieces {
  /** For all files together: browsers keep six connections to a host, and messages need some of them. */
  private readonly connections = new Lanes(3);

  /**
   * A piece that fails because of a short outage is sent again, which is safe since the service stores it at the same
   * place. If a piece fails for good, the others are aborted.
   */
  async send(
    file: File,
    sendPiece: (chunk: FileChunk, options: UploadOptions) => Promise<unknown>,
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
    const tasks = AttachmentUtils.chunkFile(file).map((piece) => async () => {
      const { chunkIndex, chunk } = piece;
      // The request also counts the bytes around the piece.
      const onProgress = (bytes: number) => count(chunkIndex, Math.min(bytes, chunk.size));
      await this.connections.run(() => sendPiece(piece, { ...options, onProgress }));
      count(chunkIndex, chunk.size);
    });
    try {
      await PromiseUtils.promisePool(tasks, lanes);
    } catch (error) {
      failure.abort();
      throw error;
    }
  }
}
