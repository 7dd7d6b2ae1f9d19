/*
 * Draws the Previous and Next buttons of a paged card, with a row of dots between them. It keeps
 * no page number of its own: the parent passes in the count and the current page, a click goes
 * through `goTo`, and a page within range leaves through `changePage`. The dots move only when the
 * parent answers with a new `currentPage`. With a count of 0 nothing is drawn.
 */
import { Component, computed, input, output } from '@angular/core';

import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Arrow_Left, Arrow_Right } from '@client/ui-kit/icons';

/** The buttons that lead through the pages of a card. */
@Component({
  selector: 'halvio-alert-footer',
  imports: [ButtonComponent, ButtonNameDirective],
  template: `
    @if (pageCount() > 0) {
      <button
        class="vyn-button vyn-tertiary"
        data-pw="alert-footer-prev"
        vynName="Previous"
        [icon]="icons.Arrow_Left"
        [attr.aria-disabled]="currentPage() === 0"
        (click)="goTo(currentPage() - 1)"
      ></button>
      <div class="dots" role="img" [attr.aria-label]="'Page ' + (currentPage() + 1) + ' of ' + pageCount()">
        @for (page of pages(); track page) {
          <i [class.current]="page === currentPage()"></i>
        }
      </div>
      <button
        class="vyn-button vyn-muted"
        data-pw="alert-footer-next"
        vynName="Next"
        [icon]="icons.Arrow_Right"
        [attr.aria-disabled]="currentPage() === pageCount() - 1"
        (click)="goTo(currentPage() + 1)"
      ></button>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: space-between;
      padding: 12px 16px 16px;
    }

    .dots {
      display: flex;
      gap: 8px;
    }

    i {
      width: 10px;
      height: 10px;
      border-radius: 50%;
      background: var(--color-text-secondary);
      opacity: 0.3;
      transition: opacity 0.3s;
    }

    .current {
      opacity: 1;
    }
  `,
})
export class AlertFooterComponent {
  readonly pageCount = input.required<number>();
  /**
   * Counts from 0, so the label adds one: page 0 of 4 reads "Page 1 of 4".
   */
  readonly currentPage = input.required<number>();
  readonly changePage = output<number>();

  protected readonly icons = { Arrow_Left, Arrow_Right };
  protected readonly pages = computed(() => Array.from({ length: this.pageCount() }, (_, index) => index));

  /** Turns the page. At the ends the buttons stay focusable, since the keyboard would leave the card otherwise. */
  protected goTo(page: number): void {
    // `aria-disabled` doesn't stop clicks, so this check does. With 4 pages, Next on page 3 asks
    // for 4 and Previous on page 0 asks for -1; neither is emitted.
    if (page >= 0 && page < this.pageCount()) {
      this.changePage.emit(page);
    }
  }
}
