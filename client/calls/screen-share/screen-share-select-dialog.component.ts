import { Component, Signal, computed, effect, inject, linkedSignal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { MatTooltip } from '@angular/material/tooltip';

import { ScreenShareSource } from '@common/desktop/desktop-bridge';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';

export interface ScreenShareSelectDialogData {
  /** What can be shared. When this is gone, nobody waits for a choice any more, and the dialog closes. */
  readonly sources: Signal<readonly ScreenShareSource[] | undefined>;
}

const TABS = [
  { alias: 'screen-share-screens', label: 'Entire screen', type: 'Screen' },
  { alias: 'screen-share-windows', label: 'Window', type: 'Window' },
] as const;

/** Picks the screen or window that the others in the call will see. Closes with its id. */
@Component({
  selector: 'halvio-screen-share-select-dialog',
  imports: [DialogComponent, MatTooltip, TabGroupComponent, TooltipIfClippedDirective],
  templateUrl: './screen-share-select-dialog.component.html',
  styleUrl: './screen-share-select-dialog.component.scss',
})
export class ScreenShareSelectDialogComponent {
  private readonly data = inject<ScreenShareSelectDialogData>(MAT_DIALOG_DATA);
  protected readonly handle = inject<MatDialogRef<unknown, string>>(MatDialogRef);

  private readonly sources = computed(() => this.data.sources() ?? []);
  /** The tabs for screens and windows; none if there is only one of the two. */
  protected readonly tabs = computed(() =>
    TABS.every(({ type }) => this.sources().some((source) => source.type === type)) ? TABS : [],
  );
  protected readonly selectedTab = linkedSignal<string>(() =>
    this.sources().some(({ type }) => type === 'Screen') ? TABS[0].alias : TABS[1].alias,
  );
  private readonly type = computed(() => TABS.find(({ alias }) => alias === this.selectedTab())?.type);
  protected readonly gridName = computed(() => `${this.type()}s`);
  protected readonly shown = computed(() => this.sources().filter(({ type }) => type === this.type()));
  /** The chosen screen or window. Each tab begins without a choice. */
  protected readonly selectedId = linkedSignal<unknown, string | undefined>({
    source: this.shown,
    computation: () => undefined,
  });

  constructor() {
    effect(() => this.data.sources() ?? this.handle.close());
  }

  protected share(sourceId = this.selectedId()): void {
    if (sourceId) {
      this.handle.close(sourceId);
    }
  }
}
