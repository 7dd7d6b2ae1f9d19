import { Component } from '@angular/core';

import { DrawingDirective } from './drawing.directive';

/** The picture for the apps: the same conversation on a desktop and on a phone. */
@Component({
  selector: 'vyn-download-drawing',
  templateUrl: './download.drawing.html',
  styleUrl: './scene.scss',
  styles: `
    .frame {
      fill: var(--color-surface-flat-inverse);
      stroke: var(--color-border-secondary);
    }
    .phone {
      filter: drop-shadow(0 6px 10px rgb(0 0 0 / 18%));
    }
    .tile-own,
    .bubble-own,
    .badge {
      fill: var(--brand-background);
    }
    .own {
      fill: var(--brand-text);
    }
    .bubble {
      fill: var(--color-surface-muted);
    }
    .badge {
      stroke: var(--color-surface-background);
      stroke-width: 4;
    }
    .arrow {
      stroke: var(--brand-text);
      stroke-width: 2;
    }
  `,
})
export class DownloadDrawing extends DrawingDirective {}
