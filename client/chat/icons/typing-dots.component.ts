import { Component } from '@angular/core';

/** Somebody is writing. */
@Component({
  selector: 'halvio-typing-dots',
  template: '<i></i><i></i><i></i>',
  styles: `
    :host {
      display: flex;
      flex: none;
      align-items: center;
      justify-content: center;
      gap: 3px;
      width: 24px;
      height: 24px;
      color: var(--color-icon-secondary);
    }
    i {
      width: 4px;
      height: 4px;
      border-radius: 50%;
      background: currentcolor;
      animation: typing 1.2s infinite ease-in-out;
    }
    i:nth-child(2) {
      animation-delay: 0.15s;
    }
    i:nth-child(3) {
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
    @media (prefers-reduced-motion: reduce) {
      i {
        animation: none;
      }
    }
  `,
  host: { role: 'img', 'aria-label': 'Typing' },
})
export class TypingDotsComponent {}
