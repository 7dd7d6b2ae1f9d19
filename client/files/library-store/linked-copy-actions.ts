import { Service, Signal, signal } from '@angular/core';

export interface LibraryFileToShare {
  readonly libraryFileId: string;
  readonly fileName: string;
}

export interface FileToSave {
  readonly chatId: string;
  readonly messageId: string;
  readonly chatFileId: string;
  readonly fileName: string;
  readonly fileSize: number;
  readonly senderName?: string;
  readonly senderUserId: string;
}

/** What the library offers for files in chats. */
export interface LibraryActions {
  /** Null opens the library's root. */
  readonly openInLibrary: (folderId: string | null) => void;
  readonly share: (file: LibraryFileToShare) => void;
  readonly saveToLibrary: (file: FileToSave) => void;
  readonly canSaveToLibrary: Signal<boolean>;
}

export const LINKED_COPY_ACTION_LABELS = {
  Share: 'Share…',
  OpenInLibrary: 'Open in library',
  SaveToLibrary: 'Save to library…',
} as const;

/** Holds the actions that the library offers for files in chats. There are none until the library registers them. */
@Service()
export class LinkedCopyActions {
  private readonly current = signal<LibraryActions | undefined>(undefined);
  readonly actions = this.current.asReadonly();

  /** Returns a function that removes the actions, unless others have been registered meanwhile. */
  register(actions: LibraryActions): () => void {
    this.current.set(actions);
    return () => this.current.update((current) => (current === actions ? undefined : current));
  }
}
