import { Component, computed, input, output } from '@angular/core';

/** The line that a sound, a film or its volume is moved along. */
@Component({
  selector: 'halvio-playback-slider',
  template: `
    <input
      type="range"
      min="0"
      [max]="max()"
      [step]="step()"
      [value]="value()"
      [attr.aria-label]="label()"
      [attr.aria-valuetext]="valueText()"
      (input)="valueChange.emit(+slider.value)"
      #slider
    />
  `,
  styleUrl: './playback-slider.component.scss',
  host: {
    '[style.--filled]': 'filled()',
    // What lies around it has commands for clicks and arrows as well.
    '(click)': '$event.stopPropagation()',
    '(keydown.arrowleft)': '$event.stopPropagation()',
    '(keydown.arrowright)': '$event.stopPropagation()',
  },
})
export class PlaybackSliderComponent {
  readonly label = input.required<string>();
  readonly value = input.required<number>();
  readonly max = input.required<number>();
  readonly step = input.required<number>();
  /** What screen readers say in place of the number. */
  readonly valueText = input<string>();
  readonly valueChange = output<number>();

  protected readonly filled = computed(() => (this.max() ? Math.min(1, this.value() / this.max()) : 0));
}
