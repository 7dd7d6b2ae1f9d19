import { FastifyInstance } from 'fastify';
import { createRequire } from 'node:module';
import { resolve } from 'node:path';

import { isWithinRating } from '../../common/gifs/gif-service';
import { HttpError, badRequest } from '../core/http-error';
import { offset, pageSize } from '../core/paging';
import type catalogType from './catalog.json';

const MEDIA = '/giphy/media/';
const FOLDER = resolve(import.meta.dirname, 'media');
/** Not imported, since not every program that starts the service can import JSON. */
const catalog = createRequire(import.meta.url)('./catalog.json') as typeof catalogType;

type Loop = (typeof catalog)[number];
type Query = Readonly<Record<string, string | undefined>>;

/** A small GIF search with loops of our own. It answers as the hosted one does. */
export function gifRoutes(app: FastifyInstance): void {
  app.get<{ Querystring: Query }>('/giphy/v1/gifs/trending', ({ query }) => pageOf(catalog, query));

  app.get<{ Querystring: Query }>('/giphy/v1/gifs/search', ({ query }) => {
    const words = (query['q'] ?? '').toLowerCase().split(/\s+/).filter(Boolean);
    if (words.length === 0) {
      throw badRequest('There is nothing to search for.');
    }
    return pageOf(found(words), query);
  });

  app.get<{ Params: { file: string } }>(`${MEDIA}:file`, ({ params }, reply) =>
    reply.sendFile(params.file, FOLDER, { maxAge: '1d' }),
  );
}

/** The loops whose words begin with all the given ones. Those that are named so come first. */
function found(words: readonly string[]): readonly Loop[] {
  const hasAll = (text: string) => {
    const known = text.toLowerCase().split(/\W+/);
    return words.every((word) => known.some((one) => one.startsWith(word)));
  };
  const named = catalog.filter(({ title }) => hasAll(title));
  return [
    ...named,
    ...catalog.filter((loop) => !named.includes(loop) && hasAll(`${loop.title} ${loop.tags}`)),
  ];
}

function pageOf(loops: readonly Loop[], query: Query) {
  if (!query['api_key']) {
    throw new HttpError(401, 'The key is missing.');
  }
  const allowed = loops.filter(({ rating }) => isWithinRating(rating, query['rating'] ?? 'r'));
  const start = offset(query['offset']);
  const data = allowed.slice(start, start + pageSize(query['limit'])).map(toRecord);
  return { data, pagination: { total_count: allowed.length, count: data.length, offset: start } };
}

/** The addresses are without a host, so that a sent GIF still plays when the service has moved. */
function toRecord({ slug, title, rating, width, height }: Loop) {
  return {
    id: slug,
    slug,
    title,
    alt_text: title,
    rating,
    images: {
      fixed_width: { url: `${MEDIA}${slug}.gif` },
      downsized_small: { mp4: `${MEDIA}${slug}.mp4`, width: String(width), height: String(height) },
    },
  };
}
