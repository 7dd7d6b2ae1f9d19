import { Component, input } from '@angular/core';

/** Tells how a connection or an installation outside has ended. The window isn't needed any more after that. */
@Component({
  selector: 'halvio-return-message',
  template: `
    <main>
      <h1>{{ heading() }}</h1>
      <p>{{ text() }}</p>
    </main>
  `,
  styles: `
    :host {
      position: fixed;
      z-index: 1;
      inset: 0;
      display: grid;
      place-items: center;
      padding: 24px;
      overflow-y: auto;
      background: var(--color-surface-background);
      color: var(--color-text-primary);
      text-align: center;
    }

    main {
      max-width: 480px;
    }

    h1 {
      margin: 0 0 8px;
    }

    p {
      color: var(--color-text-secondary);
    }
  `,
})
export class ReturnMessageComponent {
  readonly heading = input.required<string>();
  readonly text = input.required<string>();
}
