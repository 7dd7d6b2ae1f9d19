import { AttachmentUtils } from '../records/attachment-utils';

/** Files that somebody has picked, pasted or dropped. */
export interface OfferedFiles {
  readonly files: readonly File[];
  /** The names of folders among them, which can't be sent. */
  readonly folders: readonly string[];
}

export const namesOf = (files: readonly { readonly name: string }[]): string =>
  files.map(({ name }) => name).join(', ');

/** Why the folders stay behind; empty if there are none. */
export const foldersRefused = ({ folders }: OfferedFiles): string =>
  folders.length > 0 ? `${folders.join(', ')} can't be uploaded: only files may be uploaded.` : '';

/** The files that can be sent, and why the others can't: in one text, since there is room for one toast. */
export function sendableOf(offered: OfferedFiles): {
  readonly files: readonly File[];
  readonly refusal: string;
} {
  const tooLarge = offered.files.filter((file) => AttachmentUtils.overUploadLimit([file]));
  return {
    files: offered.files.filter((file) => !tooLarge.includes(file)),
    refusal: [
      tooLarge.length > 0 && `${namesOf(tooLarge)} can't be uploaded: files can have up to 200 MB.`,
      foldersRefused(offered),
    ]
      .filter(Boolean)
      .join(' '),
  };
}

/** Call it synchronously in the drop event: afterwards the browser forgets what was dropped. */
export function filesIn(data: DataTransfer): OfferedFiles {
  const items = [...data.items].filter(({ kind }) => kind === 'file');
  const isFolder = (_: File, position: number) => items[position]?.webkitGetAsEntry()?.isDirectory ?? false;
  const all = [...data.files];
  return {
    files: all.filter((file, position) => !isFolder(file, position)),
    folders: all.filter(isFolder).map(({ name }) => name),
  };
}

/** Opens the browser's file dialog. Call it synchronously in a click event, or the browser refuses. */
export function pickFiles(onPicked: (files: OfferedFiles) => void): void {
  const input = document.createElement('input');
  input.type = 'file';
  input.multiple = true;
  // Safari can forget a field that isn't in the page while its dialog is open.
  input.hidden = true;
  document.body.append(input);
  // Keeps the click to itself: an open panel would take it for a click beside it, and close.
  input.addEventListener('click', (event) => event.stopPropagation());
  input.addEventListener('cancel', () => input.remove());
  input.addEventListener('change', () => {
    input.remove();
    onPicked({ files: [...(input.files ?? [])], folders: [] });
  });
  input.click();
}
