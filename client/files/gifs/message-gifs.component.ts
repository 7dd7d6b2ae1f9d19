/*
 * Splits a message's GIFs by whether GifFilms returns a film for them. Those with a film play at
 * its size, narrowed to the available width; each other one becomes a box. The boxes follow all
 * the playing GIFs, whatever the order in the message.
 */
import { Component, computed, inject, input } from '@angular/core';

import { GiphyMessageBlock } from './gif';
import { GifFilms } from './gif-films';
import { PlayingGifComponent } from './playing-gif.component';

/** The GIFs of a message. A box stands for each one that the org hides. */
@Component({
  selector: 'halvio-message-gifs',
  imports: [PlayingGifComponent],
  template: `
    @for (gif of shown(); track $index) {
      <halvio-playing-gif
        [name]="gif.name"
        [src]="gif.film.src"
        [style.aspect-ratio]="gif.film.width + ' / ' + gif.film.height"
        [style.width.px]="gif.film.width"
      />
    }
    @for (gif of hidden(); track $index) {
      <div class="hidden">GIF Hidden</div>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 8px;
      justify-items: start;
    }

    halvio-playing-gif {
      max-width: 100%;
    }

    .hidden {
      display: flex;
      align-items: center;
      height: 48px;
      padding: 0 16px;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-100);
      background: var(--color-surface-muted);
      color: var(--color-text-secondary);
    }
  `,
})
export class MessageGifsComponent {
  readonly gifs = input.required<readonly GiphyMessageBlock[]>();

  private readonly films = inject(GifFilms);
  protected readonly shown = computed(() =>
    this.gifs().flatMap((gif) => {
      // Returning an empty array makes flatMap leave the GIF out, so film is always set in the
      // template.
      const film = this.films.filmOf(gif);
      return film ? { film, name: gif.altText || 'GIF' } : [];
    }),
  );
  /**
   * The exact complement of the list above: of three GIFs with one film missing, two play and one
   * box shows.
   */
  protected readonly hidden = computed(() => this.gifs().filter((gif) => !this.films.filmOf(gif)));
}
