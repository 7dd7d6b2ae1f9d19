import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { Features } from '@client/core/features/features';
import { AccountSettingsPage } from '@client/orgs/account-settings-events';
import '@client/shell/shell-places';
import { LoadedComponentComponent } from '@client/ui-kit/commands/loaded-component.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { ShowChosenDirective } from '@client/ui-kit/scroll/show-chosen.directive';

export interface AccountSettingsData {
  readonly initialPage?: AccountSettingsPage;
}

/** The dialog in which people manage their own account, one page at a time. */
@Component({
  selector: 'halvio-account-settings',
  imports: [DialogComponent, ListItemComponent, LoadedComponentComponent, ShowChosenDirective],
  template: `
    <vyn-dialog mainTitle="Account Settings" [showHeaderBorder]="true" [customBodyPadding]="true">
      <div class="columns">
        <nav aria-label="Account settings">
          @for (page of pages(); track page.id) {
            <button
              type="button"
              vynListItem
              vynShowChosen
              [class.selected]="page.id === currentPage()"
              [attr.cdkFocusInitial]="page.id === currentPage() ? '' : null"
              [attr.aria-current]="page.id === currentPage() ? 'page' : null"
              (click)="goTo(page.id)"
            >
              {{ page.name }}
            </button>
          }
        </nav>
        @if (shown(); as page) {
          <section [attr.aria-label]="page.name">
            @for (only of [page]; track only.id) {
              <vyn-loaded-component [load]="only.load" />
            }
          </section>
        }
      </div>
    </vyn-dialog>
  `,
  styleUrl: './account-settings.component.scss',
})
export class AccountSettingsComponent {
  protected readonly pages = inject(Features).at('settingsPages');
  protected readonly currentPage = signal<AccountSettingsPage>(
    inject<AccountSettingsData>(MAT_DIALOG_DATA).initialPage ?? 'details',
  );
  protected readonly shown = computed(
    () => this.pages().find(({ id }) => id === this.currentPage()) ?? this.pages()[0],
  );

  goTo(page: AccountSettingsPage): void {
    this.currentPage.set(page);
  }
}
