/*
 * Draws one card and leaves out the element of any part that has no value. The conditions in the
 * template match those by which cardHeight reserves room before drawing, so a part that is added,
 * dropped or made conditional here has to change there too.
 */
import { Component, input } from '@angular/core';

import { AppCard } from './app-card';

/** One card of an app: what happened, how it went, and where to read more. */
@Component({
  selector: 'halvio-integration-card-block',
  template: `
    @if (block().title || block().status) {
      <header>
        @if (block().title; as title) {
          <strong>{{ title }}</strong>
        }
        @if (block().status; as status) {
          <span class="status" [attr.data-type]="status.type">{{ status.label }}</span>
        }
      </header>
    }
    @if (block().subtitle; as subtitle) {
      <p class="subtitle">{{ subtitle }}</p>
    }
    @if (block().fields.length) {
      <dl>
        @for (field of block().fields; track $index) {
          <dt>{{ field.label }}</dt>
          <dd>{{ field.value }}</dd>
        }
      </dl>
    }
    @if (block().text; as text) {
      <p class="text">{{ text }}</p>
    }
    @if (block().url; as link) {
      <a target="_blank" rel="noopener noreferrer" [href]="link"
        >View in {{ integrationName() || 'source' }}</a
      >
    }
  `,
  styleUrl: './integration-card-block.component.scss',
})
export class IntegrationCardBlockComponent {
  readonly block = input.required<AppCard>();
  /**
   * Both undefined and an empty name fall back to the word "source" in the link.
   */
  readonly integrationName = input<string>();
}
