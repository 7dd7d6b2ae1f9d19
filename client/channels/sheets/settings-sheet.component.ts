import { NgComponentOutlet } from '@angular/common';
import { Component, TemplateRef, Type, computed, input, linkedSignal } from '@angular/core';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { Tab, TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';

export interface SettingsPage extends Tab {
  readonly component: Type<unknown>;
  /** Whether the page is only hidden while another one is shown, so that it keeps what isn't saved yet. */
  readonly isForm?: boolean;
}

/** The large dialog with the settings of a channel or space: its name and icon, and the pages as tabs. */
@Component({
  selector: 'halvio-settings-sheet',
  imports: [DialogComponent, NgComponentOutlet, TabGroupComponent],
  template: `
    <vyn-dialog [customBodyPadding]="true" [mainTitle]="name()" [icon]="icon()">
      <div class="pages">
        @if (hasTabs()) {
          <vyn-tab-group [tabs]="pages()" [selectedTab]="page()?.alias ?? ''" (goTo)="goTo($event)" />
        }
        @if (subject(); as subject) {
          @for (kept of keptPages(); track kept.alias) {
            <div
              class="page"
              [attr.role]="hasTabs() ? 'tabpanel' : null"
              [attr.aria-labelledby]="hasTabs() ? kept.alias : null"
              [hidden]="kept !== page()"
            >
              <ng-container *ngComponentOutlet="kept.component; inputs: subject" />
            </div>
          }
        }
      </div>
    </vyn-dialog>
  `,
  styles: `
    :host {
      display: contents;
    }

    .pages {
      display: flex;
      flex-direction: column;
      // Extends over the lower padding of the dialog, so that the page scrolls to its very edge.
      height: calc(100% + 16px);
    }

    vyn-tab-group {
      flex: none;
      align-self: start;
      // In line with title and fields; at its end the strip may use the margin.
      max-width: calc(100% - 48px);
      margin: 0 16px 16px 32px;
    }

    .page {
      flex: 1;
      min-height: 0;
      padding: 8px 32px 32px;
      overflow: hidden auto;
      scrollbar-gutter: stable;
    }
  `,
})
export class SettingsSheetComponent {
  readonly name = input<string>();
  readonly icon = input<TemplateRef<unknown>>();
  readonly pages = input.required<readonly SettingsPage[]>();
  /** The inputs of the pages. No page is shown while the channel or space isn't in the store. */
  readonly subject = input<Record<string, unknown>>();

  /** All pages that have been opened. The last one is on screen. */
  private readonly visited = linkedSignal(() => this.pages().slice(0, 1));
  protected readonly page = computed(() => this.visited().at(-1));
  protected readonly keptPages = computed(() =>
    this.pages().filter((page) => page === this.page() || (page.isForm && this.visited().includes(page))),
  );
  protected readonly hasTabs = computed(() => this.pages().length > 1);

  protected goTo(alias: string): void {
    const chosen = this.pages().filter((page) => page.alias === alias);
    this.visited.update((pages) => [...pages.filter((page) => !chosen.includes(page)), ...chosen]);
  }
}
