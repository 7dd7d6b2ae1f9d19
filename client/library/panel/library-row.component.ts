import { CdkContextMenuTrigger, CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, computed, inject, input, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import {
  Delete_Outline,
  Edit_Outline,
  FileMove_Outline,
  FolderMove_Outline,
  Icon,
  IconComponent,
  Lock_Fill,
  Lock_Outline,
  Overflow,
  Save,
  Send_Outline,
  View_Outline,
} from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { MenuFocus } from '@client/ui-kit/menu/menu-focus.service';

import { LibraryShare } from '../sharing/library-share';
import { OrgLibraryActions } from '../state/org-library-actions';
import { OrgLibraryFacade } from '../state/org-library.facade';
import { DropTargetDirective } from './drop-target.directive';
import { LibraryFileIconComponent } from './library-file-icon.component';
import { LibraryDropTarget, LibraryMoves } from './library-moves';
import { ItemEntry, viewOf } from './panel-entries';

interface RowCommand {
  readonly name: string;
  readonly icon: Icon;
  readonly run: () => unknown;
}

/** A folder or file in the library panel, with its menu. */
@Component({
  selector: 'halvio-library-row',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    CdkContextMenuTrigger,
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    DropTargetDirective,
    IconComponent,
    LibraryFileIconComponent,
    ListItemComponent,
    LoaderComponent,
    MatTooltip,
    TooltipIfClippedDirective,
  ],
  templateUrl: './library-row.component.html',
  styleUrl: './library-row.component.scss',
})
export class LibraryRowComponent {
  readonly entry = input.required<ItemEntry>();

  protected readonly library = inject(OrgLibraryFacade);
  private readonly actions = inject(OrgLibraryActions);
  private readonly sharing = inject(LibraryShare);
  protected readonly moves = inject(LibraryMoves);
  private readonly menuFocus = inject(MenuFocus);
  protected readonly icons = { Delete_Outline, Lock_Fill, Overflow };

  protected readonly view = computed(() => viewOf(this.entry()));
  protected readonly file = computed(() => {
    const { item } = this.entry();
    return item.kind === 'File' ? item.file : undefined;
  });
  private readonly openMenuKey = signal<string | undefined>(undefined);
  /** The list gives the element of a row to another one while it scrolls, but not the menu. */
  protected readonly isMenuOpen = computed(() => this.openMenuKey() === this.entry().key);
  protected readonly isMoving = computed(() => this.moves.movingKeys().has(this.entry().key));

  protected readonly dropTarget = computed((): LibraryDropTarget | undefined => {
    const { item, key } = this.entry();
    if (item.kind === 'File') {
      return undefined;
    }
    const { id, name, depth } = item.folder;
    const current = this.library.currentFolder();
    const around = current ? [...this.library.currentPath(), { id: current.id, name: current.name }] : [];
    return { key, id, depth, path: [...around, { id, name }] };
  });

  protected readonly readCommands = computed((): readonly RowCommand[] => {
    const { item } = this.entry();
    const file = this.file();
    return [
      { name: 'View info', icon: View_Outline, run: () => this.actions.viewInfo(item) },
      ...(file
        ? [
            { name: 'Download', icon: Save, run: () => this.actions.download(file) },
            {
              name: 'Share…',
              icon: Send_Outline,
              run: () => this.sharing.open({ libraryFileId: file.id, fileName: file.fileName }),
            },
          ]
        : []),
    ];
  });
  protected readonly writeCommands = computed((): readonly RowCommand[] => {
    const { item } = this.entry();
    if (!this.library.canManage()) {
      return [];
    }
    return [
      { name: 'Rename', icon: Edit_Outline, run: () => this.actions.rename(item) },
      {
        name: 'Move to…',
        icon: item.kind === 'Folder' ? FolderMove_Outline : FileMove_Outline,
        run: () => this.actions.move(item),
      },
      ...(item.kind === 'Folder'
        ? [
            {
              name: 'Manage access…',
              icon: Lock_Outline,
              run: () => this.actions.manageAccess(item.folder),
            },
          ]
        : []),
    ];
  });

  protected open(): void {
    const { item } = this.entry();
    void (item.kind === 'Folder'
      ? this.library.openFolder(item.folder.id)
      : this.actions.openFile(item.file));
  }

  protected delete(): void {
    void this.actions.delete(this.entry().item);
  }

  protected onMenu(isOpen: boolean): void {
    this.openMenuKey.set(isOpen ? this.entry().key : undefined);
  }

  protected onContextMenu(isOpen: boolean): void {
    this.onMenu(isOpen);
    this.menuFocus.follow(isOpen);
  }
}
