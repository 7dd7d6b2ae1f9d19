import { Component } from '@angular/core';

import { DrawingDirective } from './drawing.directive';

/** The picture for messages: a question in a channel gets its reply, and a side discussion goes on in a thread. */
@Component({
  selector: 'vyn-messaging-drawing',
  templateUrl: './messaging.drawing.html',
  styleUrl: './scene.scss',
  styles: `
    .quote {
      fill: var(--color-border-focus);
    }
    .reaction {
      fill: var(--color-background-reaction-selected);
    }
    .heart {
      fill: var(--color-icon-red);
    }
    .count {
      fill: var(--color-text-mention);
    }
  `,
})
export class MessagingDrawing extends DrawingDirective {}
