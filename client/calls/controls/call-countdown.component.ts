import { Component, computed, input } from '@angular/core';

/** The time that is left, in minutes and seconds. */
@Component({
  selector: 'halvio-call-countdown',
  template: '{{ text() }}',
  styles: `
    :host {
      display: grid;
      flex: none;
      place-items: center;
      width: 56px;
      height: 56px;
      border-radius: var(--radius-150);
      background: var(--color-background-success);
      color: var(--color-text-success);
      font: var(--type-title);
      font-variant-numeric: tabular-nums;
    }
  `,
  host: { role: 'timer' },
})
export class CallCountdownComponent {
  readonly seconds = input.required<number>();

  protected readonly text = computed(() => {
    const seconds = Math.max(0, this.seconds());
    return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
  });
}
