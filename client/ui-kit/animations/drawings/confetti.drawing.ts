import { Component } from '@angular/core';

import { DrawingDirective } from './drawing.directive';

const HUES = ['green', 'blue', 'yellow', 'pink', 'purple', 'orange', 'teal'];
const PIECES = 42;
/** With this angle no two pieces lie on one ray, and neighbours in the list lie far apart. */
const GOLDEN_ANGLE = Math.PI * (3 - Math.sqrt(5));

const pieces = Array.from({ length: PIECES }, (_, index) => {
  const distance = 34 + 60 * Math.sqrt((index + 0.5) / PIECES);
  return {
    x: Math.round(Math.cos(index * GOLDEN_ANGLE) * distance),
    y: Math.round(Math.sin(index * GOLDEN_ANGLE) * distance),
    turn: (index * 67) % 180,
    delay: `${(index % 5) * 0.03}s`,
    color: `var(--color-icon-${HUES[index % HUES.length]})`,
    shape: index % 3,
  };
});

/** Confetti that bursts from the middle and stays in the air around what is celebrated. */
@Component({
  selector: 'vyn-confetti-drawing',
  template: `
    <svg viewBox="-100 -100 200 200" aria-hidden="true">
      @for (piece of pieces; track $index) {
        <g
          class="piece"
          [style.--x.px]="-piece.x"
          [style.--y.px]="-piece.y"
          [style.animation-delay]="piece.delay"
          [style.fill]="piece.color"
        >
          <g [attr.transform]="'translate(' + piece.x + ' ' + piece.y + ') rotate(' + piece.turn + ')'">
            @switch (piece.shape) {
              @case (0) {
                <rect x="-3.5" y="-1.75" width="7" height="3.5" rx="1" />
              }
              @case (1) {
                <circle r="2.25" />
              }
              @default {
                <path d="M-5 1.5q2.5-5 5-1.5t5-1.5" fill="none" [style.stroke]="piece.color" />
              }
            }
          </g>
        </g>
      }
    </svg>
  `,
  styles: `
    svg {
      display: block;
      width: 100%;
      height: 100%;
      overflow: visible;
    }
    path {
      stroke-width: 2;
      stroke-linecap: round;
    }
    .piece {
      visibility: hidden;
    }
    :host(.active) .piece {
      visibility: visible;
    }
    :host(.moving) .piece {
      animation: burst 0.9s cubic-bezier(0.12, 0.8, 0.3, 1) backwards;
    }
    @keyframes burst {
      from {
        translate: var(--x) var(--y);
        opacity: 0;
      }
      20% {
        opacity: 1;
      }
    }
  `,
})
export class ConfettiDrawing extends DrawingDirective {
  protected readonly pieces = pieces;
}
