/*
 * Shows one chosen GIF as a small square that plays, using the same film lookup as the GIFs in
 * messages.
 */
import { Component, computed, inject, input } from '@angular/core';

import { GiphyMessageBlock } from './gif';
import { GifFilms } from './gif-films';
import { PlayingGifComponent } from './playing-gif.component';

/** A GIF that waits in the composer for its message. */
@Component({
  selector: 'halvio-picked-gif',
  imports: [PlayingGifComponent],
  template: `<halvio-playing-gif [name]="content().altText || 'GIF'" [src]="film()?.src ?? ''" />`,
  styles: `
    halvio-playing-gif {
      width: 64px;
      height: 64px;
      font-size: 11px;
      line-height: 14px;
    }
  `,
})
export class PickedGifComponent {
  readonly content = input.required<GiphyMessageBlock>();

  private readonly films = inject(GifFilms);
  /**
   * Can be undefined, which is why the template reads src with a fallback.
   */
  protected readonly film = computed(() => this.films.filmOf(this.content()));
}
