import { Component, input, output } from '@angular/core';

import { ButtonComponent } from '../button/button.component';
import { Icon } from '../icons/icon';
import { LoaderComponent } from '../loader/loader.component';

/** The buttons of a dialog. Those without a label don't show. */
@Component({
  selector: 'vyn-dialog-footer',
  imports: [ButtonComponent, LoaderComponent],
  template: `
    <div class="start">
      @if (tertiaryButton()) {
        <button
          class="vyn-button vyn-tertiary large-button"
          [icon]="tertiaryButtonIcon()"
          [disabled]="tertiaryButtonDisabled()"
          (click)="tertiaryButtonClicked.emit()"
        >
          {{ tertiaryButton() }}
        </button>
      }
    </div>
    <div class="end">
      @if (secondaryButton() && showSecondaryButton()) {
        <button
          class="vyn-button vyn-secondary large-button"
          [icon]="secondaryButtonIcon()"
          [disabled]="secondaryButtonDisabled()"
          (click)="secondaryButtonClicked.emit()"
        >
          {{ secondaryButton() }}
        </button>
      }
      @if (primaryButton()) {
        <button
          class="vyn-button vyn-primary large-button"
          [attr.aria-busy]="primaryButtonLoading() || null"
          [attr.aria-disabled]="primaryButtonLoading() || null"
          [icon]="primaryButtonIcon()"
          [disabled]="primaryButtonDisabled() && !primaryButtonLoading()"
          (click)="pressPrimary()"
        >
          @if (primaryButtonLoading()) {
            <vyn-loader class="loader">{{ primaryButton() }}</vyn-loader>
          } @else {
            {{ primaryButton() }}
          }
        </button>
      }
      @if (dangerButton()) {
        <button
          class="vyn-button vyn-danger large-button"
          [icon]="dangerButtonIcon()"
          [disabled]="dangerButtonDisabled()"
          (click)="dangerButtonClicked.emit()"
        >
          {{ dangerButton() }}
        </button>
      }
    </div>
  `,
  styleUrl: './dialog-footer.component.scss',
})
export class DialogFooterComponent {
  readonly primaryButton = input<string>();
  readonly secondaryButton = input<string>();
  readonly tertiaryButton = input<string>();
  readonly dangerButton = input<string>();
  readonly primaryButtonIcon = input<Icon>();
  readonly secondaryButtonIcon = input<Icon>();
  readonly tertiaryButtonIcon = input<Icon>();
  readonly dangerButtonIcon = input<Icon>();
  readonly primaryButtonDisabled = input(false);
  readonly secondaryButtonDisabled = input(false);
  readonly tertiaryButtonDisabled = input(false);
  readonly dangerButtonDisabled = input(false);
  readonly primaryButtonLoading = input(false);
  readonly showSecondaryButton = input(false);

  readonly primaryButtonClicked = output();
  readonly secondaryButtonClicked = output();
  readonly tertiaryButtonClicked = output();
  readonly dangerButtonClicked = output();

  /** While it loads it keeps the focus, which a disabled button would lose. */
  protected pressPrimary(): void {
    if (!this.primaryButtonLoading()) {
      this.primaryButtonClicked.emit();
    }
  }
}
