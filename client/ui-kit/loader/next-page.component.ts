import { Component, input, output } from '@angular/core';

import { ButtonComponent } from '../button/button.component';
import { LoaderComponent } from './loader.component';

/** The end of a list that loads page by page: says that the next one is on its way, or that it couldn't be loaded. */
@Component({
  selector: 'vyn-next-page',
  imports: [ButtonComponent, LoaderComponent],
  template: `
    @if (isLoading()) {
      <div><vyn-loader class="small-loader" role="status" aria-label="Loading more" /></div>
    } @else if (hasFailed()) {
      <div role="alert">
        {{ failure() }}
        <button class="vyn-button vyn-secondary small-button" (click)="retry.emit()">Try again</button>
      </div>
    }
  `,
  styles: `
    :host {
      display: contents;
    }

    div {
      display: flex;
      flex: none;
      gap: 12px;
      align-items: center;
      justify-content: center;
      min-height: 44px;
      color: var(--color-text-secondary);
    }
  `,
})
export class NextPageComponent {
  readonly isLoading = input.required<boolean>();
  readonly hasFailed = input.required<boolean>();
  readonly failure = input.required<string>();
  readonly retry = output();
}
