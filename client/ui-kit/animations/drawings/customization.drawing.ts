import { Component } from '@angular/core';

import { DrawingDirective } from './drawing.directive';

/** The picture for themes: a space with its channels takes one colour after the other. */
@Component({
  selector: 'vyn-customization-drawing',
  templateUrl: './customization.drawing.html',
  styleUrl: './scene.scss',
  styles: `
    .chosen {
      color: var(--color-icon-blue);
    }
    .pulse {
      stroke: var(--color-surface-flat);
      stroke-width: 2;
    }
    .ring {
      fill: none;
      stroke: var(--color-icon-primary);
      stroke-width: 1.5;
    }
    :host(.moving) .chosen {
      animation: recolor 8s 1s infinite;
    }
    :host(.moving) .ring {
      animation: choose 8s 1s infinite;
    }
    @keyframes recolor {
      0%,
      22%,
      100% {
        color: var(--color-icon-blue);
      }
      25%,
      47% {
        color: var(--color-icon-purple);
      }
      50%,
      72% {
        color: var(--color-icon-orange);
      }
      75%,
      97% {
        color: var(--color-icon-teal);
      }
    }
    @keyframes choose {
      0%,
      22%,
      100% {
        translate: 0;
      }
      25%,
      47% {
        translate: 60px 0;
      }
      50%,
      72% {
        translate: 30px 32px;
      }
      75%,
      97% {
        translate: 90px 0;
      }
    }
  `,
})
export class CustomizationDrawing extends DrawingDirective {
  protected readonly hues = ['blue', 'green', 'purple', 'teal', 'pink', 'red', 'orange', 'yellow'];
  protected readonly channels = [
    { name: 'rounds', isOwn: true },
    { name: 'lab-results', hue: 'green' },
    { name: 'night-shift', hue: 'yellow' },
    { name: 'city-imaging', hue: 'pink', isPartner: true },
  ];
}
