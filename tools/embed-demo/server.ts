import Fastify from 'fastify';
import { readFileSync } from 'node:fs';
import { AddressInfo } from 'node:net';
import { fileURLToPath } from 'node:url';

export interface RunningDemo {
  readonly port: number;
  close(): Promise<void>;
}

/**
 * Serves a page of another site that embeds the client of a service. The service may start later, because it has
 * to know this page's address.
 */
export async function startEmbedDemo(port: number, clientUrl: () => string): Promise<RunningDemo> {
  const page = readFileSync(fileURLToPath(new URL('page.html', import.meta.url)), 'utf8');
  const app = Fastify({ forceCloseConnections: true });
  app.get('/', (_request, reply) =>
    reply.type('text/html; charset=utf-8').send(page.replaceAll('{client}', new URL(clientUrl()).origin)),
  );
  // "localhost" listens on 127.0.0.1 as well, which is another site for browsers.
  await app.listen({ port, host: 'localhost' });
  return { port: (app.server.address() as AddressInfo).port, close: () => app.close() };
}
