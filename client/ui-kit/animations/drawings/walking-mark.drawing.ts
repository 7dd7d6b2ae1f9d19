import { Component } from '@angular/core';

import { DrawingDirective } from './drawing.directive';

/** The product's mark, which walks on its two posts. */
@Component({
  selector: 'vyn-walking-mark-drawing',
  template: `
    <svg viewBox="-8 -12 164 168" aria-hidden="true">
      <g class="body">
        <path
          d="M23 0H13A13 13 0 0 0 0 13V112H36V102H112V112H148V13A13 13 0 0 0 135 0H125A13 13 0 0 0 112 13V68H36V13A13 13 0 0 0 23 0Z"
        />
        <circle class="eye" cx="74" cy="34" r="24" />
        <circle class="pupil" cx="74" cy="34" r="16" />
      </g>
      <rect class="leg" y="84" width="36" height="64" rx="13" />
      <rect class="leg other" x="112" y="84" width="36" height="64" rx="13" />
    </svg>
  `,
  styles: `
    :host {
      color: var(--color-zib-theme);
    }
    svg {
      display: block;
      width: 100%;
      height: 100%;
      overflow: visible;
      fill: currentcolor;
    }
    .eye {
      fill: #f5f5f4;
    }
    .pupil {
      fill: #22221f;
    }
    .body {
      transform-origin: 74px 102px;
    }
    :host(.moving) .body {
      animation: sway 0.7s ease-in-out infinite alternate;
    }
    :host(.moving) .leg {
      animation: step 0.7s ease-in-out infinite alternate;
    }
    :host(.moving) .other {
      animation-direction: alternate-reverse;
    }
    @keyframes sway {
      from {
        transform: translateY(-2px) rotate(-3deg);
      }
      50% {
        transform: none;
      }
      to {
        transform: translateY(-2px) rotate(3deg);
      }
    }
    @keyframes step {
      from,
      40% {
        transform: none;
      }
      to {
        transform: translateY(-22px);
      }
    }
  `,
})
export class WalkingMarkDrawing extends DrawingDirective {}
