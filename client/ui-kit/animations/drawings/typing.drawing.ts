import { Component } from '@angular/core';

import { DrawingDirective } from './drawing.directive';

/** The dots that say that somebody is writing. */
@Component({
  selector: 'vyn-typing-drawing',
  template: '<i></i><i></i><i></i>',
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: 3px;
      height: 100%;
      color: var(--color-icon-secondary);
    }
    i {
      width: 4px;
      height: 4px;
      border-radius: 50%;
      background: currentcolor;
      opacity: 0.4;
    }
    :host(.active) i {
      opacity: 1;
    }
    :host(.moving) i {
      animation: typing 1.2s infinite ease-in-out;
    }
    :host(.moving) i:nth-child(2) {
      animation-delay: 0.15s;
    }
    :host(.moving) i:nth-child(3) {
      animation-delay: 0.3s;
    }
    @keyframes typing {
      0%,
      60%,
      100% {
        opacity: 0.4;
      }
      30% {
        transform: translateY(-3px);
      }
    }
  `,
})
export class TypingDrawing extends DrawingDirective {}
