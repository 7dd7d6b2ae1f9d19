import { Component, input } from '@angular/core';

import { Copies } from '@client/core/feedback/copies';

import { ButtonComponent } from '../button/button.component';

/** A text that people need elsewhere, with a button that copies it. */
@Component({
  selector: 'vyn-copy-box',
  imports: [ButtonComponent],
  template: `
    <code>{{ text() }}</code>
    <button class="vyn-button vyn-secondary small-button" type="button" (click)="copies().copy(text())">
      <span aria-live="polite">{{ copies().isMarked(text()) ? 'Copied!' : 'Copy' }}</span>
      <span class="visually-hidden">{{ name() }}</span>
    </button>
  `,
  styles: `
    :host {
      display: flex;
      gap: 8px;
      align-items: center;
      padding: 8px 8px 8px 12px;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-100);
      background: var(--color-surface-muted);
    }

    code {
      flex: 1;
      min-width: 0;
      font: var(--type-code);
      overflow-wrap: anywhere;
      user-select: all;
    }

    button {
      flex: none;
      min-width: 72px;
    }
  `,
})
export class CopyBoxComponent {
  readonly text = input.required<string>();
  /** What the text is, for screen readers: "token". */
  readonly name = input.required<string>();
  readonly copies = input.required<Copies>();
}
