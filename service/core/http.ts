import { FastifyInstance, FastifyReply } from 'fastify';
import { hash } from 'node:crypto';

import { HttpError, outdated } from './http-error';

const EXPOSED_HEADERS = 'Location, ETag, X-Total-Count, X-Trusted-Logins';

/**
 * What pages of any origin may read: the API, and the flags, pictures, sounds and GIFs that the packaged desktop
 * client loads from its `file:` page. The pattern is strict about spelling, so that no other path slips
 * through.
 */
const OPEN_PATHS = /^\/(\w*api|sdk|events|pictures|giphy|(s\/)?assets)\//;

/** Some programs begin what they send with a mark for its encoding, which belongs to no JSON. */
export const parseJson = (text: string): unknown => JSON.parse(text.replace(/^\uFEFF/, ''));

const LONG = 1024 * 1024;
const MOST_VALUES = 100_000;

/**
 * Whether reading a body would keep everybody else waiting, as many small values do. A picture is long as well, but it
 * is a single one.
 */
const isHeavy = (json: string) =>
  json.length > LONG && json.split(/[[{,]/, MOST_VALUES).length === MOST_VALUES;

const MOST_LEVELS = 100;

/** Whether a value is nested far deeper than any that clients send. The database can't read a thousand levels again. */
const isDeep = (value: unknown, levels = MOST_LEVELS): boolean =>
  typeof value === 'object' &&
  value !== null &&
  (levels === 0 || Object.values(value).some((one) => isDeep(one, levels - 1)));

let lastVersion = Date.now();

/** The conventions that all resources share: bodies, errors, versions and access from other origins. */
export function setUpHttp(app: FastifyInstance): void {
  app.removeContentTypeParser('application/json');
  // Vendor JSON of any vendor and merge patches; a body may also be a bare null, string or boolean.
  app.addContentTypeParser(
    /^application\/([\w.-]+\+)?json/,
    { parseAs: 'string' },
    (_request, text, done) => {
      if (isHeavy(text as string)) {
        return done(new HttpError(413, 'The body is too long.'));
      }
      try {
        const body = text === '' ? null : parseJson(text as string);
        done(isDeep(body) ? new HttpError(400, 'The body has too many levels.') : null, body);
      } catch {
        done(new HttpError(400, 'The body is not JSON.'));
      }
    },
  );

  app.setErrorHandler((error: Error & { statusCode?: number; code?: string }, request, reply) => {
    if (error instanceof HttpError) {
      return reply.code(error.statusCode).send(error.body);
    }
    const status = error.statusCode ?? 500;
    // Whoever leaves before the end of an answer is no failure.
    if (status >= 500 && error.code !== 'ERR_STREAM_PREMATURE_CLOSE') {
      console.error(`${request.method} ${request.url.split('?')[0]} failed:`, error);
    }
    return reply.code(status).send({ error_message: status >= 500 ? 'The service failed.' : error.message });
  });

  app.addHook('onRequest', async (request, reply) => {
    const isOpen = OPEN_PATHS.test(request.url);
    if (isOpen) {
      reply
        .header('Access-Control-Allow-Origin', '*')
        .header('Access-Control-Expose-Headers', EXPOSED_HEADERS);
    }
    if (request.method === 'OPTIONS') {
      if (isOpen) {
        reply
          .header(
            'Access-Control-Allow-Headers',
            request.headers['access-control-request-headers'] ?? 'Content-Type',
          )
          .header('Access-Control-Allow-Methods', 'GET, HEAD, POST, PUT, PATCH, DELETE');
      }
      await reply.code(204).send();
    }
  });

  app.addHook('onSend', async (request, reply, payload) => {
    if (/^\/\w*api\//.test(request.url) && reply.statusCode < 300 && !reply.hasHeader('ETag')) {
      // What is read has the same version as long as it is the same, so that clients needn't load long lists again.
      const isRead = request.method === 'GET' && (typeof payload === 'string' || Buffer.isBuffer(payload));
      const version = `"${isRead ? hash('sha1', payload) : (lastVersion += 1)}"`;
      reply.header('ETag', version);
      if (request.headers['if-none-match'] === version) {
        reply.code(304);
        return '';
      }
    }
    return payload;
  });
}

/** Answers a creation: no body, and the new id at the end of `Location`. */
export function created(reply: FastifyReply, id: string): FastifyReply {
  return reply
    .code(204)
    .header('Location', `${reply.request.url.split('?')[0]}/${id}`)
    .send();
}

/** Tells with an answer which version of a record it is about. */
export function tellVersion(reply: FastifyReply, version = ''): void {
  reply.header('ETag', `"${version}"`);
}

/**
 * For records that clients replace as a whole: refuses if this isn't the version that the client has read, or it would
 * undo what somebody else has changed.
 */
export function requireVersion({ request }: FastifyReply, version = ''): void {
  const read = request.headers['if-match'];
  if (read && read.replaceAll('"', '') !== version) {
    throw outdated();
  }
}
