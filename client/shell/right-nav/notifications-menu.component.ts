import { CdkMenu, CdkMenuItem } from '@angular/cdk/menu';
import {
  Component,
  DOCUMENT,
  afterRenderEffect,
  computed,
  inject,
  untracked,
  viewChild,
} from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { DateUtils } from '@client/core/dates/date-utils';
import { Features } from '@client/core/features/features';
import { shownCommands } from '@client/ui-kit/commands/command-entry';
import {
  IconComponent,
  Moon_Fill,
  Snooze020_Outline,
  Snooze060_Outline,
  Snooze240_Outline,
  Snooze480_Outline,
} from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';

import '../shell-places';

const SNOOZES = [
  { label: '20 mins', minutes: 20, icon: Snooze020_Outline },
  { label: '1 hour', minutes: 60, icon: Snooze060_Outline },
  { label: '4 hours', minutes: 240, icon: Snooze240_Outline },
  { label: '8 hours', minutes: 480, icon: Snooze480_Outline },
];

/** Snoozes notifications. The menu shows the change only when the service has confirmed it. */
@Component({
  selector: 'halvio-notifications-menu',
  imports: [CdkMenu, CdkMenuItem, IconComponent, ListItemComponent],
  template: `
    <menu cdkMenu class="vyn-menu" aria-label="Notifications" animate.enter="menu-enter">
      @if (settings().isDndActive) {
        <div class="snoozed" role="presentation">
          <vyn-icon [icon]="icons.Moon_Fill" />
          <div>
            <p class="title">Snoozed...</p>
            @if (end(); as end) {
              <p class="end">Until {{ end }}</p>
            }
          </div>
        </div>
        <li cdkMenuItem (cdkMenuItemTriggered)="resume()">Turn off snooze</li>
      } @else {
        <span class="menu-label" role="presentation">Snooze notifications for...</span>
        @for (snooze of snoozes; track snooze.minutes) {
          <li cdkMenuItem [icon]="snooze.icon" (cdkMenuItemTriggered)="handleSnooze(snooze.minutes)">
            {{ snooze.label }}
          </li>
        }
      }
      @for (command of commands(); track command.name) {
        @if ($first) {
          <hr />
        }
        <li cdkMenuItem [icon]="command.icon" (cdkMenuItemTriggered)="command.run()">{{ command.name }}</li>
      }
    </menu>
  `,
  styles: `
    .vyn-menu {
      width: 274px;
    }
    .snoozed {
      display: flex;
      gap: 12px;
      align-items: center;
      margin-bottom: 6px;
      padding: 12px;
      border-radius: var(--radius-100);
      background: var(--color-background-info);
      color: var(--color-text-primary);

      vyn-icon {
        --vyn-icon-size: 20px;

        color: var(--color-icon-info);
      }
    }
    .title {
      font: var(--type-strong);
    }
    .end {
      font: var(--type-second-line);
    }
  `,
})
export class NotificationsMenuComponent {
  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly menu = viewChild.required(CdkMenu);
  protected readonly commands = shownCommands(inject(Features).at('notificationCommands'), () => undefined);

  protected readonly icons = { Moon_Fill };
  protected readonly snoozes = SNOOZES;
  protected readonly settings = this.data.globalNotificationSettings;
  protected readonly end = computed(() => {
    const { nextEndTimeUtc } = this.settings();
    return nextEndTimeUtc && DateUtils.formatTime(DateUtils.getTime(new Date(nextEndTimeUtc)));
  });

  constructor() {
    const document = inject(DOCUMENT);
    afterRenderEffect(() => {
      this.settings();
      untracked(() => {
        // The entry with the focus may have gone, and without it the menu would close.
        if (document.activeElement === document.body) {
          this.menu().focusFirstItem();
        }
      });
    });
  }

  // Toasts tell of failures.
  protected handleSnooze(minutes: number): void {
    this.store.snoozeGlobalNotifications(minutes).catch(() => undefined);
  }

  protected resume(): void {
    this.store.resumeGlobalNotifications().catch(() => undefined);
  }
}
