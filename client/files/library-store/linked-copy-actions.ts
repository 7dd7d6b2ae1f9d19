import { Injector, Service, Signal, computed, inject, runInInjectionContext } from '@angular/core';

import { Features } from '@client/core/features/features';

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

declare module '@client/core/features/features' {
  interface Feature {
    /** What the library does for files in chats. Only the first entry is used. */
    readonly libraryActions?: readonly (FeatureEntry & { readonly forFiles: () => LibraryActions })[];
  }
}

/** Gives files in chats access to the library, which lies in a higher layer. Undefined while it is switched off. */
@Service()
export class LinkedCopyActions {
  private readonly injector = inject(Injector);
  private readonly entries = inject(Features).at('libraryActions');
  readonly actions = computed(() =>
    runInInjectionContext(this.injector, () => this.entries()[0]?.forFiles()),
  );
}
