import { Component, booleanAttribute, input, output } from '@angular/core';

import { LoadStatus } from '@client/core/facade/loader';

import { ButtonComponent } from '../button/button.component';
import { Warning_Outline } from '../icons/generated/Warning_Outline';
import { Icon } from '../icons/icon';
import { IconComponent } from '../icons/icon.component';
import { LoaderComponent } from './loader.component';

/**
 * Shows in the place of data that is loading, couldn't be loaded, or doesn't exist; the last is explained by its
 * heading and content. All three begin at the same height.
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
            <h2>{{ heading }}</h2>
          }
          <ng-content />
        </div>
      }
      @case ('failed') {
        <div role="alert">
          <vyn-icon class="icon-callout large-callout icon-callout-neutral" [icon]="failedIcon" />
          <h2>{{ failure() }}</h2>
          @if (!final()) {
            <button class="vyn-button vyn-secondary" (click)="retry.emit()">Try again</button>
          }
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
  styleUrl: './load-state.component.scss',
})
export class LoadStateComponent {
  readonly status = input<LoadStatus>('there');
  readonly failure = input('');
  /** Whether trying again would change nothing, so that no button offers it. */
  readonly final = input(false, { transform: booleanAttribute });
  /** What stands beside the spinner; by default only screen readers hear of it. */
  readonly loading = input<string>();
  readonly icon = input<Icon>();
  readonly heading = input<string>();
  readonly retry = output();

  protected readonly failedIcon = Warning_Outline;
}
