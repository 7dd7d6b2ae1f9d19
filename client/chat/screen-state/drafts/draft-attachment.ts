import { Enclosure } from './enclosure';

/** The kind of enclosure that holds a file. */
export const FILE_KIND = 'file';

/** A file that was picked and not sent yet. */
export interface DraftAttachment {
  readonly fileId: string;
  /** The whole file, or what is left of it after a reload. */
  readonly file: File | Pick<File, 'name' | 'size' | 'type'>;
  /** Where the service had the file before the reload, if it was uploaded. */
  readonly uploaded?: { readonly chatId: string; readonly fileId: string };
}

const isFile = (enclosure: Enclosure): enclosure is Enclosure<DraftAttachment> =>
  enclosure.kind === FILE_KIND;

/** The files among the enclosures; nothing when there are none. */
export function attachmentsIn(enclosures: readonly Enclosure[]): readonly DraftAttachment[] | undefined {
  const files = enclosures.filter(isFile);
  return files.length > 0 ? files.map(({ content }) => content) : undefined;
}

/** The enclosures with other files; everything else stays as it is. */
export function withAttachments(
  enclosures: readonly Enclosure[],
  attachments: readonly DraftAttachment[] = [],
): readonly Enclosure[] {
  const files = attachments.map((content) => ({ id: content.fileId, kind: FILE_KIND, content }));
  return [...enclosures.filter((enclosure) => !isFile(enclosure)), ...files];
}
