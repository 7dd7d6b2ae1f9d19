import { Component, computed, input, output } from '@angular/core';

/** The slider for the position and the volume of a player. */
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
    // The player around the slider reacts to clicks, and the previewer to these arrow keys.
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
  /** Screen readers say it in place of the number. */
  readonly valueText = input<string>();
  readonly valueChange = output<number>();

  protected readonly filled = computed(() => (this.max() ? Math.min(1, this.value() / this.max()) : 0));
}
