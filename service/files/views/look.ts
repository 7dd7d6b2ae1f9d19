import { open } from 'node:fs/promises';
import { join } from 'node:path';

import type { FileKind } from '@common/files/file-types';

import { isInstalled, runProgram } from './run-program';
import { Look, MOST_PIXELS, smallPicture } from './small-picture';

const TIME_LIMIT_MS = 20_000;

/** Runs one of the scripts beside this file as a process of its own, so that no file can stop the service. */
const runScript = (name: string, path: string, signal: AbortSignal) =>
  runProgram(process.execPath, [join(import.meta.dirname, name), path], { timeLimit: TIME_LIMIT_MS, signal });

async function startOf(path: string, length: number): Promise<string> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, 0);
    return buffer.toString('latin1', 0, bytesRead);
  } finally {
    await file.close();
  }
}

export const drawFirstPage = async (path: string, signal: AbortSignal): Promise<Look> =>
  smallPicture(await runScript('draw-first-page.mjs', path, signal));

async function lookAtPdf(path: string, signal: AbortSignal): Promise<Look> {
  if (!(await startOf(path, 1024)).includes('%PDF-')) {
    return { fields: {} };
  }
  // A PDF that needs a password or takes too long has no thumbnail. The viewer may still open it.
  const { thumbnail, fields } = await drawFirstPage(path, signal).catch((): Look => ({ fields: {} }));
  return { thumbnail, fields: { ...fields, previewStatus: 'Ready' } };
}

async function lengthOf(path: string, signal: AbortSignal): Promise<number | undefined> {
  const seconds = Number(await runScript('media-length.mjs', path, signal).catch(() => 0));
  return seconds > 0 ? seconds : undefined;
}

/** The readers of ffmpeg by the first bytes of a film. Playlists aren't among them, since they can name any file. */
const FILMS: readonly (readonly [reader: string, start: RegExp])[] = [
  ['mov', /^.{4}(ftyp|moov|mdat|wide|free|skip)/s],
  ['matroska', /^\x1aE\xdf\xa3/],
  ['avi', /^RIFF.{4}AVI /s],
];

async function lookAtFilm(path: string, signal: AbortSignal): Promise<Look> {
  const start = await startOf(path, 12);
  const reader = FILMS.find(([, pattern]) => pattern.test(start))?.[0];
  if (!reader) {
    return { fields: {} };
  }
  const seconds = await lengthOf(path, signal);
  const length: Look = { fields: { videoDurationInSeconds: seconds } };
  if (!isInstalled('ffmpeg')) {
    return length;
  }
  try {
    const { thumbnail, fields } = await smallPicture(
      await runProgram('ffmpeg', pictureOf(path, reader, Math.min(1, (seconds ?? 0) / 2)), {
        timeLimit: TIME_LIMIT_MS,
        signal,
      }),
    );
    return { thumbnail, fields: { ...fields, ...length.fields } };
  } catch {
    return length;
  }
}

/** With more threads, more pictures of the film would lie in memory. */
const FILM_LIMITS = ['-threads', '1', '-max_pixels', String(MOST_PIXELS)];

const pictureOf = (path: string, reader: string, second: number) => [
  ...['-v', 'error', '-protocol_whitelist', 'file', ...FILM_LIMITS, '-f', reader, '-ss', String(second)],
  ...['-i', path, '-frames:v', '1', ...FILM_LIMITS],
  // Scaled to the shape in which players show the film.
  ...['-vf', 'scale=iw*sar:ih', '-f', 'image2pipe', '-c:v', 'png', '-'],
];

/** Makes the thumbnail and finds out the sizes for each kind of file. Some throw if the file isn't what it claims to be. */
export const LOOKS: Readonly<Record<FileKind, (path: string, signal: AbortSignal) => Promise<Look>>> = {
  picture: (path) => smallPicture(path),
  pdf: lookAtPdf,
  sound: async (path, signal) => ({ fields: { videoDurationInSeconds: await lengthOf(path, signal) } }),
  video: lookAtFilm,
  document: async () => ({ fields: isInstalled('soffice') ? { previewStatus: 'Processing' } : {} }),
  other: async () => ({ fields: {} }),
};
