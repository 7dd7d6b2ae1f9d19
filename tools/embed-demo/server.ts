import Fastify from 'fastify';
import { readFileSync } from 'node:fs';
import { AddressInfo } from 'node:net';

export interface RunningDemo {
  readonly port: number;
  close(): Promise<void>;
}

/** Serves a page of another site that embeds the client of a running service. */
export async function startEmbedDemo(port: number, clientUrl: string): Promise<RunningDemo> {
  const page = readFileSync(new URL('page.html', import.meta.url), 'utf8').replaceAll(
    '{client}',
    new URL(clientUrl).origin,
  );
  const app = Fastify({ forceCloseConnections: true });
  app.get('/', (_request, reply) => reply.type('text/html; charset=utf-8').send(page));
  // "localhost" listens on 127.0.0.1 as well, which is another site for browsers.
  await app.listen({ port, host: 'localhost' });
  return { port: (app.server.address() as AddressInfo).port, close: () => app.close() };
}
