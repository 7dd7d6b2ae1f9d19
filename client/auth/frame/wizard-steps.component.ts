import { Component, computed, input } from '@angular/core';

/** How far a wizard has come: a dot for each step. */
@Component({
  selector: 'halvio-wizard-steps',
  template: `
    @if (steps().length) {
      <div role="img" [attr.aria-label]="'Step ' + (current()! + 1) + ' of ' + count()">
        @for (step of steps(); track step.number) {
          <span [class.active]="step.active"></span>
        }
      </div>
    }
  `,
  // A landmark of its own, since it stands between the page's content and its end.
  host: {
    '[attr.aria-label]': "steps().length ? 'Progress' : null",
    '[attr.role]': "steps().length ? 'region' : null",
  },
  styles: `
    div {
      display: flex;
      justify-content: center;
      gap: 8px;
      padding: 12px;
    }

    span {
      width: 8px;
      height: 8px;
      border-radius: 50%;
      background: var(--color-text-primary);
      opacity: 0.3;
      transition: opacity 0.3s;
    }

    .active {
      opacity: 1;
    }
  `,
})
export class WizardStepsComponent {
  readonly count = input<number>();
  /** The number of the step, counted from 0. */
  readonly current = input<number>();

  protected readonly steps = computed(() => {
    const [count, current] = [this.count(), this.current()];
    return count === undefined || current === undefined
      ? []
      : Array.from({ length: count }, (_, number) => ({ number, active: number === current }));
  });
}
