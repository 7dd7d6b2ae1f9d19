import { NgComponentOutlet } from '@angular/common';
import { Component, TemplateRef, Type, computed, input, linkedSignal } from '@angular/core';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { Tab, TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';

export interface SettingsPage extends Tab {
  readonly component: Type<unknown>;
  /** Stays behind the other pages once it has been shown, with whatever somebody has begun in it. */
  readonly isForm?: boolean;
}

/** The sheet in which a channel or space is looked after: what it is about, and its pages as tabs. */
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
      // To the very end of the sheet.
      height: calc(100% + 16px);
    }

    vyn-tab-group {
      flex: none;
      align-self: start;
      margin: 0 32px 16px;
    }

    .page {
      flex: 1;
      min-height: 0;
      padding: 8px 32px 32px;
      overflow: hidden auto;
      scrollbar-gutter: stable;

      &[hidden] {
        display: none;
      }
    }
  `,
})
export class SettingsSheetComponent {
  readonly name = input<string>();
  readonly icon = input<TemplateRef<unknown>>();
  readonly pages = input.required<readonly SettingsPage[]>();
  /** The inputs of the pages: none before it is known what the sheet is about, nor once that is gone. */
  readonly subject = input<Record<string, unknown>>();

  /** The one on screen comes last. */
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
