import { FastifyInstance } from 'fastify';
import { Readable, Transform, pipeline } from 'node:stream';
import { constants, createGzip, createZstdCompress } from 'node:zlib';

const COMPRESSIBLE = /^(text\/(?!event-stream)|application\/(json|javascript)|image\/svg)/;
/** Shorter answers fit into one packet anyway, and gain nothing. */
const SMALLEST = 1400;

/**
 * The encoders in the order of preference, on fast levels. In its large window zstd finds people again who are members
 * of many chats.
 */
const ENCODERS: readonly (readonly [name: string, create: () => Transform])[] = [
  [
    'zstd',
    () =>
      createZstdCompress({
        params: { [constants.ZSTD_c_compressionLevel]: 3, [constants.ZSTD_c_windowLog]: 23 },
      }),
  ],
  ['gzip', () => createGzip({ level: 1 })],
];

/** Compresses answers and the files of the client. What people have uploaded goes out as it is. */
export function setUpCompression(app: FastifyInstance): void {
  app.addHook('onSend', async (request, reply, payload) => {
    const isWorthIt = payload instanceof Readable || Buffer.byteLength((payload ?? '') as string) >= SMALLEST;
    if (
      !isWorthIt ||
      request.method === 'HEAD' ||
      reply.statusCode === 206 ||
      reply.hasHeader('Content-Disposition') ||
      !COMPRESSIBLE.test(String(reply.getHeader('Content-Type')))
    ) {
      return payload;
    }
    reply.header('Vary', 'Accept-Encoding');
    const accepted = String(request.headers['accept-encoding']).split(/[\s,;]+/);
    const [name, create] = ENCODERS.find(([encoding]) => accepted.includes(encoding)) ?? [];
    if (!create) {
      return payload;
    }
    reply.header('Content-Encoding', name).removeHeader('Content-Length');
    const source = payload instanceof Readable ? payload : Readable.from([payload]);
    // A reader who goes away ends both streams, which is no failure.
    return pipeline(source, create(), () => undefined);
  });
}
