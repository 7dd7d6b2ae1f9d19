/** What a file claims to be. Its content has to be checked separately. */
export type FileKind = 'picture' | 'pdf' | 'sound' | 'video' | 'document' | 'other';

const OFFICE = 'application/vnd.openxmlformats-officedocument';
const OPEN_DOCUMENT = 'application/vnd.oasis.opendocument';

/** Kinds and MIME types by file extension. */
const ENDINGS: Readonly<Record<string, readonly [kind: FileKind, type: string]>> = {
  bmp: ['picture', 'image/bmp'],
  jpg: ['picture', 'image/jpeg'],
  jpeg: ['picture', 'image/jpeg'],
  png: ['picture', 'image/png'],
  webp: ['picture', 'image/webp'],
  gif: ['picture', 'image/gif'],
  pdf: ['pdf', 'application/pdf'],
  mp3: ['sound', 'audio/mpeg'],
  wav: ['sound', 'audio/wav'],
  ogg: ['sound', 'audio/ogg'],
  opus: ['sound', 'audio/opus'],
  m4a: ['sound', 'audio/mp4'],
  aac: ['sound', 'audio/aac'],
  flac: ['sound', 'audio/flac'],
  aiff: ['sound', 'audio/aiff'],
  caf: ['sound', 'audio/x-caf'],
  amr: ['sound', 'audio/amr'],
  wma: ['sound', 'audio/x-ms-wma'],
  '3gp': ['sound', 'audio/3gpp'],
  mka: ['sound', 'audio/x-matroska'],
  mp4: ['video', 'video/mp4'],
  mov: ['video', 'video/quicktime'],
  avi: ['video', 'video/x-msvideo'],
  mkv: ['video', 'video/x-matroska'],
  webm: ['video', 'video/webm'],
  doc: ['document', 'application/msword'],
  xls: ['document', 'application/vnd.ms-excel'],
  ppt: ['document', 'application/vnd.ms-powerpoint'],
  rtf: ['document', 'application/rtf'],
  docx: ['document', `${OFFICE}.wordprocessingml.document`],
  xlsx: ['document', `${OFFICE}.spreadsheetml.sheet`],
  pptx: ['document', `${OFFICE}.presentationml.presentation`],
  odt: ['document', `${OPEN_DOCUMENT}.text`],
  ods: ['document', `${OPEN_DOCUMENT}.spreadsheet`],
  odp: ['document', `${OPEN_DOCUMENT}.presentation`],
};
const TYPES = new Set(Object.values(ENDINGS).map(([, type]) => type));
const UNKNOWN = 'application/octet-stream';

/** The extension of the file if it is one of the list above, so it is safe to use in a file name on this machine. */
export function endingOf(fileName: string): string | undefined {
  const ending = fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();
  return Object.hasOwn(ENDINGS, ending) ? ending : undefined;
}

export const kindOf = (fileName: string): FileKind => ENDINGS[endingOf(fileName) ?? '']?.[0] ?? 'other';

/** The MIME type by the extension alone. None that it gives runs as a page. */
export const safeTypeOf = (fileName: string): string => ENDINGS[endingOf(fileName) ?? '']?.[1] ?? UNKNOWN;

/**
 * The MIME type by the extension, or else the sender's, unless that claims to be one of the list above or would show a
 * program as a PDF.
 */
export function typeOf(fileName: string, given = ''): string {
  const type = given.toLowerCase();
  const isOther = /^[\w.+-]+\/[\w.+-]+$/.test(type) && !TYPES.has(type) && !type.includes('pdf');
  return !endingOf(fileName) && isOther ? type : safeTypeOf(fileName);
}
