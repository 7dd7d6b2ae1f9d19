import fastifyStatic, { SendOptions } from '@fastify/static';
import { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, statSync } from 'node:fs';
import { join, sep } from 'node:path';

import { safetyHeaders } from './safety-headers';

const NEVER_CACHED = {
  'Cache-Control': 'no-cache, no-store, must-revalidate',
  Pragma: 'no-cache',
  Expires: '-1',
};

/**
 * The client is served at the root and, as on the hosted site, below `/s/` and as each preview build below
 * `/pr/<number>/app/`.
 */
const baseOf = (path: string) => `${/^(\/s|\/pr\/\d+(\/app)?)(?=\/|$)/.exec(path)?.[0] ?? ''}/`;

/** Above the client of a preview build lies a page that leads to it. */
const isLandingPage = (base: string) => /^\/pr\/\d+\/$/.test(base);
const LANDING_PAGE = 'assets/pr/';

/** How long browsers keep a file without asking again. */
function caching(file: string): SendOptions {
  // The name of such a file changes with its content.
  if (/^(media\/)?[^/]+-[\w-]{8}\.\w+$/.test(file)) {
    return { maxAge: '1y', immutable: true };
  }
  // Asking for the tab's icon would hold up the first messages: browsers have only six connections.
  return { maxAge: file.endsWith('.ico') ? '1d' : 0 };
}

const NOT_BUILT =
  '<!doctype html><title>Halvio</title><p>The client is not built yet: run <code>npm run build</code>.</p>';

/** Serves the built client: its files, and the index page for each of its routes. */
export class Site {
  private index: { html: string; changedAt: number } | undefined;

  constructor(
    private readonly folder: string,
    private readonly embedHosts: readonly string[],
  ) {}

  async register(app: FastifyInstance): Promise<void> {
    app.addHook('onSend', async (request, reply, payload) => {
      reply.headers(safetyHeaders(request.url, this.embedHosts));
      return payload;
    });
    await app.register(fastifyStatic, { root: this.folder, serve: false });
    app.setNotFoundHandler((request, reply) => this.answer(request, reply));
  }

  /** Answers with a file of the client, or with its index page, which gets the right base address. */
  answer(request: FastifyRequest, reply: FastifyReply): FastifyReply {
    const path = decodeURIComponent(new URL(`http://site${request.url}`).pathname);
    if (!['GET', 'HEAD'].includes(request.method) || /^\/\w*api\//.test(path)) {
      return reply.code(404).send({ error_message: 'There is nothing here.' });
    }
    const base = baseOf(path);
    const name = path.slice(base.length);
    if (base.startsWith('/pr/') && name.startsWith('downloads/')) {
      // Nobody builds installers here, but this page says how to open the desktop app.
      return reply.redirect('/downloads');
    }
    if (isLandingPage(base) && !this.isFile(LANDING_PAGE + name)) {
      return reply
        .headers(NEVER_CACHED)
        .type('text/html; charset=utf-8')
        .send(this.landingPage().replace('href="/"', `href="${base}"`));
    }
    const file = isLandingPage(base) ? LANDING_PAGE + name : name;
    if (file && file !== 'index.html' && this.isFile(file)) {
      return reply.sendFile(file, caching(file));
    }
    reply.headers(NEVER_CACHED);
    if (file === 'version.txt') {
      return reply.type('text/plain').send(this.version());
    }
    return reply
      .type('text/html; charset=utf-8')
      .send(this.indexHtml().replace('href="./"', `href="${base}"`));
  }

  /** A text that changes with every build. */
  private version(): string {
    return createHash('sha1').update(this.indexHtml()).digest('hex').slice(0, 8);
  }

  private landingPage(): string {
    const path = join(this.folder, LANDING_PAGE, 'index.html');
    return existsSync(path) ? readFileSync(path, 'utf8') : NOT_BUILT;
  }

  private isFile(file: string): boolean {
    const path = join(this.folder, file);
    try {
      return path.startsWith(this.folder + sep) && statSync(path).isFile();
    } catch {
      // Nothing has this name, or nothing can have it.
      return false;
    }
  }

  private indexHtml(): string {
    const path = join(this.folder, 'index.html');
    if (!existsSync(path)) {
      return NOT_BUILT;
    }
    const changedAt = statSync(path).mtimeMs;
    if (this.index?.changedAt !== changedAt) {
      this.index = { html: readFileSync(path, 'utf8'), changedAt };
    }
    return this.index.html;
  }
}
