import { expect, it } from 'vitest';

import { gifFilm, isWithinRating } from './gif-service';

const SERVER = 'http://localhost:7400';

it.each([
  ['/giphy/media/cat.mp4', `${SERVER}/giphy/media/cat.mp4`],
  [`${SERVER}/giphy/media/cat.mp4`, `${SERVER}/giphy/media/cat.mp4`],
  ['/giphy/media/../../api/v1/me', undefined],
  ['/giphy/media/%2e%2e/%2e%2e/api/v1/me', undefined],
  ['//elsewhere.example/giphy/media/cat.mp4', undefined],
  ['https://elsewhere.example/cat.mp4', undefined],
  ['http://localhost:7400@elsewhere.example/giphy/media/cat.mp4', undefined],
  ['javascript:alert(1)', undefined],
  ['http://', undefined],
  [undefined, undefined],
])('takes films from the GIF service only: %s', (source, film) => {
  expect(gifFilm(source, SERVER)).toBe(film);
});

it('takes films from the hosts of another GIF service once that is set', () => {
  const media = ['https://media.gifs.example/'];
  expect(gifFilm('https://media.gifs.example/a/b.mp4', SERVER, media)).toBe(
    'https://media.gifs.example/a/b.mp4',
  );
  expect(gifFilm('https://media.gifs.example.evil.example/b.mp4', SERVER, media)).toBeUndefined();
});

it.each([
  ['pg-13', 'g', false],
  ['pg', 'pg', true],
  ['r', 'pg-13', false],
  [undefined, 'g', true],
  ['unheard of', 'g', true],
  ['pg', undefined, false],
])('shows %s up to %s: %s', (rating, limit, isShown) => {
  expect(isWithinRating(rating, limit)).toBe(isShown);
});
