/*
 * Lays a notice over the middle of a tile whose video is paused. The host fills its nearest
 * positioned ancestor, so the tile around it has to be positioned. It lets the pointer through,
 * and only the notice itself takes it: the tooltip works there, while clicks beside it still reach
 * the tile.
 */
import { Component, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { Pause_Fill } from '@client/ui-kit/icons';

/** Tells on a tile why its picture stands still. */
@Component({
  selector: 'halvio-call-video-paused',
  imports: [IconComponent, MatTooltip],
  template: `
    <p role="status" matTooltip="Your connection can't keep up right now. It'll resume on its own.">
      <vyn-icon [icon]="icon" />
      <span>
        Video paused
        @if (showReason()) {
          · Poor connection
        }
      </span>
    </p>
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
      display: grid;
      place-items: center;
      pointer-events: none;
      // Appears late, since a picture that is only about to come isn't paused.
      animation: appear 0.2s 1s backwards;
    }
    @keyframes appear {
      from {
        opacity: 0;
        visibility: hidden;
      }
    }
    p {
      --vyn-icon-size: 16px;

      display: flex;
      align-items: center;
      gap: 6px;
      margin: 8px;
      padding: 6px 12px 6px 8px;
      border-radius: 14px;
      background: var(--call-shade);
      color: var(--color-text-primary);
      font: var(--type-label);
      pointer-events: auto;
    }
  `,
})
export class CallVideoPausedComponent {
  /**
   * Adds the words about the connection to the notice. The tooltip gives the explanation in either
   * case.
   */
  readonly showReason = input(false);

  protected readonly icon = Pause_Fill;
}
