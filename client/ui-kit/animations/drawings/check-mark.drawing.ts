import { Component } from '@angular/core';

import { RiveAnimations } from '../rive-animations';
import { DrawingDirective } from './drawing.directive';

/** A check mark: an empty ring, or a disc with a tick, which is drawn when somebody has just chosen. */
@Component({
  selector: 'vyn-check-mark-drawing',
  template: `
    <svg viewBox="0 0 32 32" aria-hidden="true">
      <circle class="ring" cx="16" cy="16" r="12.25" />
      <g class="checked" [class.drawn]="isMoving() && state() === states.Checked">
        <circle class="disc" cx="16" cy="16" r="13" />
        <path class="tick" pathLength="1" d="M10.5 16.5l3.75 3.75 7.5-8" />
      </g>
    </svg>
  `,
  styles: `
    svg {
      display: block;
      width: 100%;
      height: 100%;
    }
    .ring {
      fill: var(--color-input-unchecked);
      stroke: var(--color-input-outline);
      stroke-width: 1.5;
    }
    .checked {
      visibility: hidden;
    }
    :host(.active) .checked {
      visibility: visible;
    }
    .disc {
      fill: var(--color-input-checked);
      transform-origin: center;
    }
    .tick {
      fill: none;
      stroke: var(--color-input-check-mark);
      stroke-width: 2.5;
      stroke-linecap: round;
      stroke-linejoin: round;
      stroke-dasharray: 1;
    }
    .drawn .disc {
      animation: grow 0.2s ease-out backwards;
    }
    .drawn .tick {
      animation: draw 0.22s 0.12s ease-out backwards;
    }
    @keyframes grow {
      from {
        scale: 0.3;
        opacity: 0;
      }
    }
    @keyframes draw {
      from {
        stroke-dashoffset: 1;
        stroke-opacity: 0;
      }
    }
  `,
})
export class CheckMarkDrawing extends DrawingDirective {
  protected readonly states = RiveAnimations.checkMark.states;
}
