import { CdkMenuItem } from '@angular/cdk/menu';
import { Component, inject, viewChildren } from '@angular/core';

import { ListItemComponent } from '../list-item/list-item.component';
import { joinMenu } from '../menu/join-menu';
import { SpellcheckContextService } from './spellcheck-context.service';

/** The entries for a misspelled word under the pointer, within a menu. */
@Component({
  selector: 'halvio-spellcheck-context-items',
  imports: [CdkMenuItem, ListItemComponent],
  template: `
    @if (service.spellcheckData(); as data) {
      @for (suggestion of data.suggestions; track suggestion) {
        <li cdkMenuItem class="suggestion" (cdkMenuItemTriggered)="service.applySuggestion(suggestion)">
          {{ suggestion }}
        </li>
      }
      @if (data.misspelledWord) {
        <li cdkMenuItem (cdkMenuItemTriggered)="service.addToDictionary(data.misspelledWord)">
          Add to dictionary
        </li>
      }
      <hr />
    }
  `,
  styles: `
    :host {
      display: contents;
    }

    .suggestion {
      font-weight: 600;
    }
  `,
})
export class SpellcheckContextItemsComponent {
  protected readonly service = inject(SpellcheckContextService);

  private readonly items = viewChildren(CdkMenuItem);

  constructor() {
    joinMenu(this.items);
  }
}
