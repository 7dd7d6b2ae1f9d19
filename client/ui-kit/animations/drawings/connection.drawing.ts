import { Component } from '@angular/core';

import { DrawingDirective } from './drawing.directive';

/** The picture for connections: two organizations are joined. */
@Component({
  selector: 'vyn-connection-drawing',
  templateUrl: './connection.drawing.html',
  styleUrl: './scene.scss',
  styles: `
    .way {
      fill: none;
      stroke: var(--color-border-secondary);
      stroke-width: 2;
      stroke-dasharray: 2 6;
      stroke-linecap: round;
    }
    :host(.active) .way {
      stroke: var(--color-icon-green);
    }
    :host(.moving) .way {
      animation: travel 1s linear infinite;
    }
    .badge {
      fill: var(--brand-background);
      stroke: var(--color-surface-background);
      stroke-width: 4;
    }
    .link {
      stroke: var(--brand-text);
      stroke-width: 2;
    }
    @keyframes travel {
      to {
        stroke-dashoffset: -16;
      }
    }
  `,
})
export class ConnectionDrawing extends DrawingDirective {
  protected readonly orgs = [
    { name: 'Northwind', kind: 'Hospital', hue: 'blue', x: 92 },
    { name: 'Lakeside', kind: 'Imaging', hue: 'purple', x: 314 },
  ];
  protected readonly confetti = [
    { x: 170, y: 40, turn: 30, hue: 'yellow' },
    { x: 188, y: 26, turn: -40, hue: 'pink' },
    { x: 212, y: 34, turn: 70, hue: 'teal' },
    { x: 232, y: 44, turn: -20, hue: 'orange' },
    { x: 164, y: 110, turn: -50, hue: 'teal' },
    { x: 184, y: 124, turn: 20, hue: 'blue' },
    { x: 210, y: 116, turn: -70, hue: 'yellow' },
    { x: 230, y: 106, turn: 40, hue: 'pink' },
  ];
}
