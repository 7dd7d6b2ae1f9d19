import { Component, input, output } from '@angular/core';

import { LoadStatus } from '@client/core/facade/loader';

import { ButtonComponent } from '../button/button.component';
import { Icon } from '../icons/icon';
import { IconComponent } from '../icons/icon.component';
import { LoaderComponent } from './loader.component';

/**
 * Stands where something will be: while it loads, after that has failed, and when there is nothing, which its content
 * explains.
 */
@Component({
  selector: 'vyn-load-state',
  imports: [ButtonComponent, IconComponent, LoaderComponent],
  template: `
    @switch (status()) {
      @case ('there') {
        <div role="status">
          @if (icon(); as icon) {
            <vyn-icon class="icon-callout large-callout icon-callout-neutral" [icon]="icon" />
          }
          @if (heading(); as heading) {
            <strong>{{ heading }}</strong>
          }
          <ng-content />
        </div>
      }
      @case ('failed') {
        <div role="alert">
          {{ failure() }}
          <button class="vyn-button vyn-secondary" (click)="retry.emit()">Try again</button>
        </div>
      }
      @default {
        <div class="loading" role="status">
          <vyn-loader>
            <span [class.visually-hidden]="!loading()">{{ loading() || 'Loading' }}</span>
          </vyn-loader>
        </div>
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

    strong,
    button {
      margin-top: 8px;
    }

    strong {
      color: var(--color-text-primary);
      font: var(--type-strong);
    }

    // What loads quickly shows without a flicker before it.
    .loading {
      animation: appear 0.2s 0.15s backwards;
    }
  `,
})
export class LoadStateComponent {
  readonly status = input.required<LoadStatus>();
  readonly failure = input.required<string>();
  /** What stands beside the spinner; by default only screen readers hear of it. */
  readonly loading = input<string>();
  readonly icon = input<Icon>();
  readonly heading = input<string>();
  readonly retry = output();
}
