/*
 * Opens the shell's dialogs and a sample alert from a row of buttons, and lists the sections of
 * each space with their number of channels. The list and one of the dialogs read the same
 * `HalvioDataState`, which the constructor starts to load. The dialogs come from a table of names
 * and `open` functions, while the alert has a method of its own because it needs a running number.
 */
import { Component, inject, input } from '@angular/core';

import { HalvioDataState } from '@client/chat/state/halvio-data-state';
import { ConversationKind } from '@client/core/records/chat-enums';
import { BrowseChannelsDialogComponent } from '@client/shell/dialogs/browse-channels-dialog.component';
import { CreateChannelDialogComponent } from '@client/shell/dialogs/create-channel-dialog.component';
import { CreateDmDialogComponent } from '@client/shell/dialogs/create-dm-dialog.component';
import { CreateSpaceDialogComponent } from '@client/shell/dialogs/create-space-dialog.component';
import { NameSectionDialogComponent } from '@client/shell/dialogs/name-section-dialog.component';
import { AlertBaseDirective } from '@client/ui-kit/alerts/alert-base.directive';
import { AlertNotificationsService } from '@client/ui-kit/alerts/alert-notifications.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';

/**
 * The content of the sample alert. The inherited `animationState` drives the fade: the card is
 * visible only while the state is `animated`. Its button calls the inherited `close`.
 */
@Component({
  selector: 'gallery-alert',
  imports: [ButtonComponent, FadeComponent],
  template: `
    <vyn-fade [isVisible]="animationState() === 'animated'" [verticalOffset]="8">
      <div class="card">
        <p>{{ text() }}</p>
        <button class="vyn-button vyn-secondary" (click)="close()">Close</button>
      </div>
    </vyn-fade>
  `,
  styles: `
    .card {
      display: flex;
      flex-direction: column;
      gap: 12px;
      align-items: center;
      width: 376px;
      padding: 20px;
      border-radius: var(--radius-150);
      background: var(--color-surface-elevated);
      box-shadow: var(--shadow-300);
    }
  `,
})
class SampleAlert extends AlertBaseDirective {
  /**
   * Filled from the `text` property of the object that `ShellPage.alert` passes, so the two names
   * must stay the same.
   */
  readonly text = input('');
}

/** The shell's dialogs and alerts, each behind a button. */
@Component({
  selector: 'gallery-shell',
  imports: [ButtonComponent],
  template: `
    <main>
      <h1>Shell</h1>
      <div class="row">
        @for (entry of dialogs; track entry.name) {
          <button class="vyn-button vyn-secondary" (click)="entry.open()">{{ entry.name }}</button>
        }
        <button class="vyn-button vyn-secondary" (click)="alert()">Alert</button>
      </div>
      <ul>
        @for (space of data.spaces(); track space.id) {
          @for (section of space.sections; track section.id) {
            <li>{{ space.name }} / {{ section.name }}: {{ section.channels.length }}</li>
          }
        }
      </ul>
    </main>
  `,
  styleUrl: './gallery-page.scss',
})
export class ShellPage {
  protected readonly data = inject(HalvioDataState);
  private readonly service = inject(DialogService);
  private readonly alerts = inject(AlertNotificationsService);
  /**
   * Counts the alerts of this page instance, so the numbers start again when the page is created
   * anew.
   */
  private count = 0;

  /**
   * Each `open` runs on the click and drops the result of the dialog with `void`, since nothing
   * here depends on it.
   */
  protected readonly dialogs = [
    {
      name: 'New channel',
      open: () => void this.service.open(CreateChannelDialogComponent, { data: {} }),
    },
    { name: 'New space', open: () => void this.service.open(CreateSpaceDialogComponent, {}) },
    { name: 'Browse', open: () => void this.service.open(BrowseChannelsDialogComponent, {}) },
    {
      name: 'New message',
      // The sections are looked up at the click, not when this table is built. At that earlier
      // time the loading hasn't even begun, as field initializers run before the constructor's
      // body. If the map has no such entry, the dialog gets `undefined`.
      open: () =>
        void this.service.open(CreateDmDialogComponent, {
          data: { existingSections: this.data.spaceMap().get('')?.sections },
        }),
    },
    {
      name: 'New section',
      open: () =>
        void this.service.open(NameSectionDialogComponent, {
          data: { existingSections: [], type: ConversationKind.Channel },
        }),
    },
  ];

  constructor() {
    void this.data.initializeLeftNavData();
  }

  protected alert(): void {
    // Incremented before use, so the first alert has the id "1" and the text "Alert number 1". A
    // new id for each click keeps the alerts apart.
    const id = String(++this.count);
    this.alerts.showBottomAlert(id, SampleAlert, { text: `Alert number ${id}` });
  }
}
