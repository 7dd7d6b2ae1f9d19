import { Component, computed, inject, output, signal } from '@angular/core';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { GlobalShortcutService } from '@client/core/shortcuts/global-shortcut.service';
import { MessageSkeletonComponent } from '@client/chat/conversation/list/message-skeleton.component';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ArrowSmall_Down, Close_Medium, IconComponent, Search } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { ScrollBarRoomDirective } from '@client/ui-kit/scroll/scroll-bar-room.directive';
import { RecentFile } from '@common/protocol/search-records';

import { SearchFileComponent } from '../rows/search-file.component';
import { SearchMessageComponent } from '../rows/search-message.component';
import { SearchState } from '../state/search-state';

const FIRST_FILES = 3;

/** Shows before a search: the person's latest searches, files and mentions. */
@Component({
  selector: 'halvio-search-history',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    IconComponent,
    LoadStateComponent,
    MessageSkeletonComponent,
    SearchFileComponent,
    SearchMessageComponent,
  ],
  templateUrl: './search-history.component.html',
  styleUrl: './search-history.component.scss',
  hostDirectives: [ScrollBarRoomDirective],
})
export class SearchHistoryComponent {
  /** The text of a recent search that somebody wants to run again. */
  readonly handleSearch = output<string>();

  protected readonly state = inject(SearchState);
  private readonly desktop = inject(ElectronServiceBus);
  protected readonly icons = { ArrowSmall_Down, Close_Medium, Search };
  protected readonly keys = inject(GlobalShortcutService).getAccelerator(
    'find',
    this.desktop.isElectronApp,
    this.desktop.isMacElectronApp(),
  );

  private readonly unfolded = signal<ReadonlySet<string>>(new Set());
  protected readonly fileSections = computed(() => [
    this.sectionOf('Your Files', 'No files sent yet', this.state.myRecentFiles()),
    this.sectionOf('Shared with You', 'Nothing shared with you yet', this.state.recentFilesSharedWithMe()),
  ]);
  protected readonly isEmpty = computed(() =>
    [
      this.state.myRecentSearches(),
      this.state.myRecentFiles(),
      this.state.recentFilesSharedWithMe(),
      this.state.recentMentions(),
    ].every((list) => !list.length),
  );

  protected showAll(name: string): void {
    this.unfolded.update((names) => new Set([...names, name]));
  }

  private sectionOf(name: string, emptyText: string, files: readonly RecentFile[]) {
    const shown = this.unfolded().has(name) ? files : files.slice(0, FIRST_FILES);
    return { name, emptyText, files: shown, more: files.length - shown.length };
  }
}
