import { Service, computed, inject } from '@angular/core';

import { environment } from '@client/core/environment/environment';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { gifFilm, isGifSide, isWithinRating } from '@common/gifs/gif-service';

import { GiphyMessageBlock } from './gif';

/** A GIF that may be shown: where its film is, and how large. */
export interface GifFilm {
  readonly src: string;
  readonly width: number;
  readonly height: number;
}

const GAP = 8;
/** The size of the box that stands for a GIF which isn't shown. */
const HIDDEN = 48;

/** Decides which GIFs are shown in this org. */
@Service()
export class GifFilms {
  private readonly server = inject(environment).uri.apiBase;
  private readonly apps = inject(OrgsFacade).enabledIntegrations;

  /** The highest rating that the org allows. */
  readonly contentRating = computed(() => {
    const rating = this.apps().find(({ name }) => name === 'Giphy')?.configuration?.['contentRating'];
    return typeof rating === 'string' ? rating : 'g';
  });

  /**
   * The film of a GIF. Nothing for a GIF above the org's rating, of an impossible size, or from elsewhere than the GIF
   * service.
   */
  filmOf({ src, width, height, contentRating }: GiphyMessageBlock): GifFilm | undefined {
    const film = gifFilm(src, this.server);
    return film &&
      isGifSide(width) &&
      isGifSide(height) &&
      isWithinRating(contentRating, this.contentRating())
      ? { src: film, width, height }
      : undefined;
  }

  /** The height of a message's GIFs in a column of this width. */
  heightOf(gifs: readonly GiphyMessageBlock[], column: number): number {
    const heights = gifs.map((gif) => {
      const film = this.filmOf(gif);
      return film ? film.height * Math.min(1, column / film.width) : HIDDEN;
    });
    return heights.reduce((sum, height) => sum + height, GAP * Math.max(0, gifs.length - 1));
  }
}
