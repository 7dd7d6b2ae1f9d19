/**
 * The addresses of the GIF service. Those without a host lie on Halvio's own server, which has a small GIF search of
 * its own. Another service is set here: the client searches there, and messages may show films from `media` only.
 */
export const GIF_SERVICE = {
  search: '/giphy/v1/gifs/',
  media: ['/giphy/media/'],
} as const satisfies { readonly search: string; readonly media: readonly string[] };

/** The full address of a GIF's film. Undefined if it doesn't lie at the GIF service. */
export function gifFilm(
  source: unknown,
  server: string,
  media: readonly string[] = GIF_SERVICE.media,
): string | undefined {
  const film = typeof source === 'string' ? URL.parse(source, server)?.href : undefined;
  return film && media.some((place) => film.startsWith(new URL(place, server).href)) ? film : undefined;
}

const LONGEST_SIDE = 2000;

/** Whether a GIF's width or height can be true: messages reserve that much room. */
export const isGifSide = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) > 0 && Number(value) <= LONGEST_SIDE;

/** The ratings of GIFs, from harmless to harsh. */
export const GIF_RATINGS = ['g', 'pg', 'pg-13', 'r'] as const;
export type GifRating = (typeof GIF_RATINGS)[number];

/** Whether a GIF may be shown where `limit` is the highest rating. Unknown ratings count as the lowest. */
export const isWithinRating = (rating: unknown, limit: unknown): boolean => rankOf(rating) <= rankOf(limit);

const rankOf = (rating: unknown) => Math.max(0, GIF_RATINGS.indexOf(rating as GifRating));
