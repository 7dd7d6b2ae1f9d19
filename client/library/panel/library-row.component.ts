/*
 * Shows one folder or file of the panel and builds its menu. What the row displays, where it lets
 * others land and which commands it offers are all computed from its entry, together with the
 * state of the library. The commands themselves are carried out by the library actions and by
 * sharing, while LibraryMoves knows whether the row is still on its way to another folder.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { FileCommand, FileRowComponent } from '@client/files/panel/file-row.component';
import {
  Delete_Outline,
  Edit_Outline,
  FileMove_Outline,
  FolderMove_Outline,
  IconComponent,
  Lock_Fill,
  Lock_Outline,
  Save,
  Send_Outline,
  View_Outline,
} from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { LibraryShare } from '../sharing/library-share';
import { OrgLibraryActions } from '../state/org-library-actions';
import { OrgLibraryFacade } from '../state/org-library.facade';
import { DropTargetDirective } from './drop-target.directive';
import { LibraryFileIconComponent } from './library-file-icon.component';
import { LibraryDropTarget, LibraryMoves } from './library-moves';
import { ItemEntry, viewOf } from './panel-entries';

/** A folder or file in the library panel, with its menu. */
@Component({
  selector: 'halvio-library-row',
  imports: [
    DropTargetDirective,
    FileRowComponent,
    IconComponent,
    LibraryFileIconComponent,
    LoaderComponent,
    MatTooltip,
    TooltipIfClippedDirective,
  ],
  templateUrl: './library-row.component.html',
  styleUrl: './library-row.component.scss',
})
export class LibraryRowComponent {
  readonly entry = input.required<ItemEntry>();

  private readonly library = inject(OrgLibraryFacade);
  private readonly actions = inject(OrgLibraryActions);
  private readonly sharing = inject(LibraryShare);
  protected readonly moves = inject(LibraryMoves);
  protected readonly icons = { Lock_Fill };

  protected readonly view = computed(() => viewOf(this.entry()));
  /**
   * Undefined for a folder, which gives the template one value to tell the two kinds apart.
   */
  protected readonly file = computed(() => {
    const { item } = this.entry();
    return item.kind === 'File' ? item.file : undefined;
  });
  protected readonly isMoving = computed(() => this.moves.movingKeys.has(this.entry().key));

  /**
   * Undefined for a file, which makes the drop directive ignore drags over the row.
   */
  protected readonly dropTarget = computed((): LibraryDropTarget | undefined => {
    const { item, key } = this.entry();
    if (item.kind === 'File') {
      return undefined;
    }
    const { id, name, depth } = item.folder;
    const current = this.library.currentFolder();
    // The current path ends above the current folder, so that folder is added here. In "Contracts"
    // below "Legal", a row "Drafts" gets the path Legal, Contracts, Drafts. With no current
    // folder, as at the root, the path holds just the row's own folder.
    const around = current ? [...this.library.currentPath(), { id: current.id, name: current.name }] : [];
    return { key, id, depth, path: [...around, { id, name }] };
  });

  /**
   * Each inner list is one group of the menu. The right to manage decides whether the writing
   * commands are there at all; whether writing is possible right now only disables them.
   */
  protected readonly commands = computed((): readonly (readonly FileCommand[])[] => [
    this.readCommands(),
    ...(this.library.canManage() ? this.writeCommands() : []),
  ]);

  protected open(): void {
    const { item } = this.entry();
    if (item.kind === 'Folder') {
      void this.library.openFolder(item.folder.id);
    } else {
      this.actions.openFile(item.file);
    }
  }

  /**
   * A folder can be neither downloaded nor shared from here, so it gets the info alone.
   */
  private readCommands(): readonly FileCommand[] {
    const { item } = this.entry();
    const info = { name: 'View info', icon: View_Outline, run: () => this.actions.viewInfo(item) };
    if (item.kind === 'Folder') {
      return [info];
    }
    const { id: libraryFileId, fileName } = item.file;
    return [
      info,
      { name: 'Download', icon: Save, run: () => this.actions.download(item.file) },
      { name: 'Share…', icon: Send_Outline, run: () => this.sharing.open({ libraryFileId, fileName }) },
    ];
  }

  /**
   * Returns two groups, which keeps deleting apart from the rest. Managing access is offered for
   * folders only.
   */
  private writeCommands(): readonly (readonly FileCommand[])[] {
    const { item } = this.entry();
    // Read inside the commands computed, so the entries are disabled or enabled again as soon as
    // canWrite changes.
    const isDisabled = !this.library.canWrite();
    const isFolder = item.kind === 'Folder';
    return [
      [
        { name: 'Rename', icon: Edit_Outline, isDisabled, run: () => this.actions.rename(item) },
        {
          name: 'Move to…',
          icon: isFolder ? FolderMove_Outline : FileMove_Outline,
          isDisabled,
          run: () => this.actions.move(item),
        },
        ...(isFolder
          ? [
              {
                name: 'Manage access…',
                icon: Lock_Outline,
                isDisabled,
                run: () => this.actions.manageAccess(item.folder),
              },
            ]
          : []),
      ],
      [
        {
          name: 'Delete',
          icon: Delete_Outline,
          isDisabled,
          isDangerous: true,
          run: () => this.actions.delete(item),
        },
      ],
    ];
  }
}
