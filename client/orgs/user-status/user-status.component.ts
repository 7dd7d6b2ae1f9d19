/*
 * Shows a user's status emoji with its words in a visually hidden span, and opens a card with the
 * same details while the pointer is over it. Hidden words and card are computed from the status
 * input and today's signal, so they follow a change of either. The emoji and the card are hidden
 * from assistive technology, which gets the span instead.
 */
import { CdkConnectedOverlay, CdkOverlayOrigin, ConnectedPosition } from '@angular/cdk/overlay';
import { Component, computed, inject, input, signal } from '@angular/core';

import { TodayClock } from '@client/core/dates/today-clock';
import { MenuService } from '@client/ui-kit/menu/menu.service';
import { UserStatus } from '@common/protocol/people-records';

import { clearAfterText } from './status-emoji';
import { StatusEmojiComponent } from './status-emoji.component';

/**
 * The overlay takes the first position that fits: 4 pixels below the middle of the emoji,
 * otherwise 4 pixels to its left.
 */
const POSITIONS: ConnectedPosition[] = [
  { originX: 'center', originY: 'bottom', overlayX: 'center', overlayY: 'top', offsetY: 4 },
  { originX: 'start', originY: 'center', overlayX: 'end', overlayY: 'center', offsetX: -4 },
];

/** The emoji of a person's status; pointing at it tells the rest. `small-status` makes it smaller. */
@Component({
  selector: 'halvio-user-status',
  imports: [CdkConnectedOverlay, CdkOverlayOrigin, StatusEmojiComponent],
  template: `
    <span
      class="emoji"
      cdkOverlayOrigin
      #origin="cdkOverlayOrigin"
      (mouseenter)="open()"
      (mouseleave)="isOpen.set(false)"
    >
      <halvio-status-emoji aria-hidden="true" [emoji]="status().statusEmoji" />
      <span class="visually-hidden">{{ text() }}</span>
    </span>
    <ng-template
      cdkConnectedOverlay
      [cdkConnectedOverlayOrigin]="origin"
      [cdkConnectedOverlayOpen]="isOpen()"
      [cdkConnectedOverlayPositions]="positions"
    >
      <div class="card" aria-hidden="true">
        @if (status().statusText; as words) {
          <p>{{ words }}</p>
        }
        @if (end(); as time) {
          <p class="end">Until {{ time }}</p>
        }
      </div>
    </ng-template>
  `,
  styleUrl: './user-status.component.scss',
  host: { class: 'halvio-user-status' },
})
export class UserStatusComponent {
  readonly status = input.required<UserStatus>();

  private readonly menus = inject(MenuService);
  private readonly today = inject(TodayClock).today;

  protected readonly positions = POSITIONS;
  protected readonly isOpen = signal(false);
  protected readonly end = computed(() => clearAfterText(this.status(), this.today()));
  /**
   * The text "Lunch" with the end "14:00" gives "Lunch, until 14:00". A missing part leaves no
   * comma behind, and with neither the result is empty, which keeps the card shut.
   */
  protected readonly text = computed(() => {
    const end = this.end();
    return [this.status().statusText, end && `until ${end}`].filter(Boolean).join(', ');
  });

  protected open(): void {
    // Decided on entering only; an open menu keeps the card from covering it.
    this.isOpen.set(Boolean(this.text()) && !this.menus.hasOpenMenu());
  }
}
