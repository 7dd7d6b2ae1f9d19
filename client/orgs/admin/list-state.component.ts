import { Component, input, output } from '@angular/core';

import { LoadStatus } from '@client/core/facade/loader';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

/** Stands where records will be: while they load, after that has failed, and, with its content, when there are none. */
@Component({
  selector: 'halvio-list-state',
  imports: [ButtonComponent, LoaderComponent],
  template: `
    @switch (status()) {
      @case ('there') {
        <div role="status"><ng-content /></div>
      }
      @case ('failed') {
        <div role="alert">
          <p>{{ failure() }}</p>
          <button class="vyn-button vyn-secondary" (click)="retry.emit()">Try again</button>
        </div>
      }
      @default {
        <div><vyn-loader /></div>
      }
    }
  `,
  styles: `
    :host {
      display: block;
      padding: 48px 16px;
    }

    div {
      display: flex;
      flex-direction: column;
      gap: 4px;
      align-items: center;
      color: var(--color-text-secondary);
      text-align: center;
    }

    p {
      margin: 0 0 8px;
    }
  `,
})
export class ListStateComponent {
  readonly status = input.required<LoadStatus>();
  readonly failure = input.required<string>();
  readonly retry = output();
}
