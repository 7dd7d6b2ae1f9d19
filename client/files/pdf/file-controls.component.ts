import { Component, computed, input, output } from '@angular/core';

import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Chevron_Left, Chevron_Right, Plus, Reset, Subtract } from '@client/ui-kit/icons';

/**
 * The page and zoom buttons below an image or a document. While it loads the bar is empty but keeps its height.
 */
@Component({
  selector: 'halvio-file-controls',
  imports: [ButtonComponent, ButtonNameDirective],
  template: `
    @if (!isLoading()) {
      @if (includePageControls()) {
        <button
          class="vyn-button vyn-tertiary"
          vynName="Previous Page"
          [icon]="icons.Chevron_Left"
          [attr.aria-disabled]="currentPage() <= 1"
          (click)="goToPreviousPage.emit()"
        ></button>
        <span class="pages">{{ currentPage() }} / {{ totalPages() }}</span>
        <button
          class="vyn-button vyn-tertiary"
          vynName="Next Page"
          [icon]="icons.Chevron_Right"
          [attr.aria-disabled]="currentPage() === totalPages()"
          (click)="goToNextPage.emit()"
        ></button>
      }
      @if (includePageControls() && includeZoomControls()) {
        <hr />
      }
      @if (includeZoomControls()) {
        <button
          class="vyn-button vyn-tertiary"
          vynName="Zoom Out"
          [icon]="icons.Subtract"
          (click)="zoomOut.emit()"
        ></button>
        @if (percentage(); as text) {
          <span class="scale">{{ text }}</span>
        }
        <button
          class="vyn-button vyn-tertiary"
          vynName="Zoom In"
          [icon]="icons.Plus"
          (click)="zoomIn.emit()"
        ></button>
        <button
          class="vyn-button vyn-tertiary"
          vynName="Reset Zoom"
          [icon]="icons.Reset"
          [attr.aria-disabled]="currentScale() === 1"
          (click)="resetZoom.emit()"
        ></button>
      }
    }
  `,
  styleUrl: './file-controls.component.scss',
})
export class FileControlsComponent {
  readonly isLoading = input.required<boolean>();
  readonly includePageControls = input(false);
  readonly includeZoomControls = input(false);
  readonly currentPage = input(1);
  readonly totalPages = input(0);
  /** 1 is shown as 100 %. */
  readonly currentScale = input<number>();

  readonly goToPreviousPage = output();
  readonly goToNextPage = output();
  readonly zoomIn = output();
  readonly zoomOut = output();
  readonly resetZoom = output();

  protected readonly percentage = computed(() => {
    const scale = this.currentScale();
    return scale === undefined ? '' : `${scale * 100}%`;
  });
  protected readonly icons = { Chevron_Left, Chevron_Right, Plus, Reset, Subtract };
}
