/*
 * Shows password errors in a box that opens and closes, with a fade from one text to the next. The
 * input decides whether the box is open, while a computed copy that changes only with its content
 * feeds the animated list. The host has the role status, so that screen readers announce new
 * texts, and it scrolls itself into view when an animation or transition inside it ends.
 */
import { Component, ElementRef, computed, inject, input } from '@angular/core';

import { PasswordError } from '@client/core/sign-in/password-strength';
import { Warning_Fill } from '@client/ui-kit/icons/generated/Warning_Fill';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';

/** Lists what a new password still lacks. */
@Component({
  selector: 'halvio-password-errors',
  imports: [CollapseComponent, IconComponent, SwapAnimateComponent, SwapDirective],
  template: `
    <vyn-collapse [isCollapsed]="!errors().length" [animationDuration]="0.15">
      <div class="box">
        <vyn-icon [icon]="icons.Warning_Fill" />
        <vyn-swap-animate [model]="shown()" [fadeMs]="150" [resizeMs]="150">
          <ng-template [vynSwap]="shown()" let-shown>
            @for (error of shown.errors; track error.label) {
              <p>{{ error.label }}</p>
              @if (error.errors?.length) {
                <ul>
                  @for (line of error.errors; track line) {
                    <li>{{ line }}</li>
                  }
                </ul>
              }
            }
          </ng-template>
        </vyn-swap-animate>
      </div>
    </vyn-collapse>
  `,
  styles: `
    // Without a text it takes no room between the fields, though screen readers have to know it before.
    :host(:not(:has(.box))) {
      position: absolute;
    }

    .box {
      display: grid;
      grid-template-columns: auto minmax(0, 1fr);
      gap: 8px;
      padding: 8px 12px;
      border-left: 3px solid var(--color-border-error);
      border-radius: var(--radius-050);
      background: var(--color-surface-hover);
      font-size: 13px;
      overflow-wrap: anywhere;
    }

    vyn-icon {
      --vyn-icon-size: 16px;

      margin-top: 2px;
      color: var(--color-icon-accent-warning);
    }

    p {
      font-weight: 500;
    }

    ul {
      padding-left: 16px;
      color: var(--color-text-secondary);
    }
  `,
  host: { role: 'status', '(animationend)': 'showWhole()', '(transitionend)': 'showWhole()' },
})
export class PasswordErrorsComponent {
  readonly errors = input.required<readonly PasswordError[]>();

  protected readonly icons = { Warning_Fill };

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Stays the same object as long as the texts are the same, so that an equal list doesn't fade in again. */
  protected readonly shown = computed(() => ({ errors: this.errors() }), {
    // Each run of the computation builds a new wrapper object, which the default comparison would
    // take for a change. By content, two verdicts in a row with [{ label: 'Too short' }] keep the
    // first object, and the template isn't swapped.
    equal: (one, other) => JSON.stringify(one) === JSON.stringify(other),
  });

  /** Scrolls the texts into view, which would stay out of sight in a low window. */
  protected showWhole(): void {
    // The events also bubble up when the box closes, and an empty list is no reason to move the
    // page.
    if (this.errors().length) {
      // Runs at the end of the motion, because the box has its full height only then. With
      // 'nearest' the page stays put if the host is already in view.
      this.host.scrollIntoView({ block: 'nearest' });
    }
  }
}
