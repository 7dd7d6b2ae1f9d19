import { Service, signal } from '@angular/core';

/** A library file that is dragged into a conversation. */
export interface LibraryAttachment {
  readonly libraryFileId: string;
  readonly fileName: string;
  readonly fileSize: number;
}

/** The data type of the drag. */
export const LIBRARY_FILE_TYPE = 'application/x-halvio-library-file';

/** Transfers a file that is dragged from the library into a conversation. */
@Service()
export class LibraryDrag {
  private readonly item = signal<LibraryAttachment | undefined>(undefined);
  readonly current = this.item.asReadonly();

  start(item: LibraryAttachment, data: DataTransfer): void {
    data.setData(LIBRARY_FILE_TYPE, JSON.stringify(item));
    data.setData('text/plain', item.fileName);
    this.item.set(item);
  }

  end(): void {
    this.item.set(undefined);
  }

  /** Reads the dropped file from the event's data, or else takes the file that was last dragged in this window. */
  read(data: DataTransfer): LibraryAttachment | undefined {
    try {
      const item: unknown = JSON.parse(data.getData(LIBRARY_FILE_TYPE));
      return isAttachment(item) ? item : this.item();
    } catch {
      return this.item();
    }
  }
}

function isAttachment(item: unknown): item is LibraryAttachment {
  const { libraryFileId, fileName, fileSize } = (item ?? {}) as Partial<LibraryAttachment>;
  return typeof libraryFileId === 'string' && typeof fileName === 'string' && typeof fileSize === 'number';
}
