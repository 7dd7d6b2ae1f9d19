import { Component, ElementRef, Injector, afterNextRender, inject, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { EmojiSearchService } from '../emoji-search.service';
import { EmojiComponent } from '../emoji.component';

const TONES = ['No skin tone', 'Light', 'Medium-light', 'Medium', 'Medium-dark', 'Dark'];

/** A hand in the chosen skin tone, which opens into one for each tone. */
@Component({
  selector: 'vyn-skin-tone-picker',
  imports: [EmojiComponent, MatTooltip],
  template: `
    @if (isOpen()) {
      <div class="tones" role="group" aria-label="Skin tone">
        @for (name of tones; track name) {
          <button
            type="button"
            [attr.aria-label]="name"
            [attr.aria-pressed]="$index + 1 === chosen()"
            [class.selected]="$index + 1 === chosen()"
            (click)="choose($index + 1)"
          >
            <vyn-emoji [emojiName]="hand($index + 1)" [size]="20" />
          </button>
        }
      </div>
    } @else {
      <button
        type="button"
        class="opener"
        matTooltip="Choose skin tone"
        matTooltipPosition="above"
        aria-expanded="false"
        [attr.aria-label]="'Choose skin tone: ' + tones[chosen() - 1]"
        (click)="open()"
      >
        <vyn-emoji [emojiName]="hand(chosen())" [size]="20" />
      </button>
    }
  `,
  styles: `
    :host,
    .tones {
      display: flex;
      gap: 2px;
    }
    button {
      display: grid;
      place-items: center;
      width: 32px;
      height: 32px;
      border-radius: var(--radius-100);

      &:hover {
        background: var(--color-surface-hover);
      }
      &.selected {
        background: var(--color-surface-selected);
      }
    }
  `,
})
export class SkinTonePickerComponent {
  private readonly search = inject(EmojiSearchService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  protected readonly tones = TONES;
  protected readonly isOpen = signal(false);
  protected readonly chosen = this.search.skinTone;

  protected hand(tone: number): string {
    return `:raised_hand::skin-tone-${tone}:`;
  }

  protected open(): void {
    this.isOpen.set(true);
    this.focusAfterRender('.selected');
  }

  protected choose(tone: number): void {
    this.search.chooseSkinTone(tone);
    this.isOpen.set(false);
    this.focusAfterRender('.opener');
  }

  private focusAfterRender(selector: string): void {
    afterNextRender(() => this.host.querySelector<HTMLElement>(selector)?.focus(), {
      injector: this.injector,
    });
  }
}
