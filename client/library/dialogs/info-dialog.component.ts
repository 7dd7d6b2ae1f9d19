import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { StringUtils } from '@client/core/utils/string-utils';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { Folder_Fill, IconComponent, Thread } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { LibraryFileDetail, LibraryFolderDetail } from '@common/protocol/library-records';

import { OrgLibraryFacade } from '../state/org-library.facade';
import { accessLevels, fileRows, folderRows } from './info-rows';
import { LibraryItemDialogData, nameOf } from './item-dialog-data';

const day = new Intl.DateTimeFormat(undefined, { month: 'short', day: 'numeric', year: 'numeric' });

/** Shows where a folder or file of the library is, who can see it, and where it was shared. */
@Component({
  selector: 'halvio-library-info-dialog',
  imports: [ButtonComponent, DialogComponent, IconComponent, LoaderComponent],
  templateUrl: './info-dialog.component.html',
  styleUrl: './info-dialog.component.scss',
})
export class InfoDialogComponent {
  private readonly item = inject<LibraryItemDialogData>(MAT_DIALOG_DATA).item;
  protected readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);
  protected readonly library = inject(OrgLibraryFacade);
  private readonly users = inject(UsersFacade);
  protected readonly icons = { Folder_Fill, Thread };

  protected readonly name = nameOf(this.item);
  private readonly file = signal<LibraryFileDetail | undefined>(undefined);
  private readonly folder = signal<LibraryFolderDetail | undefined>(undefined);
  protected readonly hasFailed = signal(false);

  protected readonly rows = computed(() => {
    const [file, folder] = [this.file(), this.folder()];
    const names = this.users.userNameMap();
    return file ? fileRows(file, names) : folder && folderRows(folder, names);
  });
  protected readonly access = computed(() =>
    accessLevels((this.file() ?? this.folder())?.accessSummary, this.library.orgName()),
  );

  protected readonly copies = computed(() => {
    const names = this.users.userNameMap();
    return (this.file()?.linkedCopies ?? [])
      .toSorted((a, b) => (a.sharedDateTime < b.sharedDateTime ? 1 : -1))
      .map(({ chatId, chatType, messageId, threadId, sharedByUserId, sharedDateTime }) => {
        const sharer = names.get(sharedByUserId);
        return {
          key: messageId,
          place:
            this.library.conversationName(chatId) ??
            (chatType === 'Channel' ? 'A channel' : 'A direct message'),
          isInThread: Boolean(threadId),
          shared: `Shared ${day.format(new Date(sharedDateTime))}${sharer ? ` by ${sharer}` : ''}`,
        };
      });
  });
  /** The number of copies in conversations that the person isn't in. */
  protected readonly hiddenCopies = computed(() => {
    const { linkedCopies, linkedCopyCount = 0 } = this.file() ?? {};
    const count = linkedCopies ? linkedCopyCount - linkedCopies.length : 0;
    return count > 0 ? StringUtils.count(count, 'other conversation') : undefined;
  });

  constructor() {
    void this.load();
  }

  protected async load(): Promise<void> {
    this.hasFailed.set(false);
    try {
      this.users.loadUsersByIds(await this.loadDetail());
    } catch {
      this.hasFailed.set(true);
    }
  }

  /** Loads the details, and returns the ids of the people whose names they show. */
  private async loadDetail(): Promise<string[]> {
    const { item } = this;
    if (item.kind === 'File') {
      const file = await this.library.getFileDetail(item.file.id);
      this.file.set(file);
      const sharers = (file.linkedCopies ?? []).map(({ sharedByUserId }) => sharedByUserId);
      return [file.createdByUserId, file.lastModifiedByUserId, ...sharers];
    }
    const folder = await this.library.getFolderDetail(item.folder.id);
    this.folder.set(folder);
    return [folder.createdByUserId, folder.contentsLastModifiedByUserId ?? folder.lastModifiedByUserId];
  }
}
