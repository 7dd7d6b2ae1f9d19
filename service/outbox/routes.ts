import { FastifyInstance } from 'fastify';

import { Outbox, OutgoingMail } from './outbox';

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

const escaped = (text: string) => text.replace(/[&<>"]/g, (character) => ENTITIES[character] ?? character);

const article = ({ to, subject, text, code, link }: OutgoingMail) => `
  <article>
    <h2>${escaped(subject)}</h2>
    <p class="to">${escaped(to)}</p>
    <p>${escaped(text)}</p>
    ${code ? `<p><code>${escaped(code)}</code></p>` : ''}
    ${link ? `<p><a href="${escaped(link)}">${escaped(link)}</a></p>` : ''}
  </article>`;

const page = (mails: readonly OutgoingMail[]) => `<!doctype html>
<html lang="en">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <meta http-equiv="refresh" content="3">
  <title>Outbox</title>
  <style>
    :root { color-scheme: light dark; font: 14px/20px system-ui, sans-serif; }
    body { max-width: 560px; margin: 40px auto; padding: 0 20px; }
    article { border: 1px solid #8884; border-radius: 10px; padding: 4px 16px; margin: 12px 0; }
    h2 { font-size: 15px; } .to { opacity: .7; } code { font-size: 22px; letter-spacing: .1em; }
  </style>
  <h1>Outbox</h1>
  <p>Mails and codes that the hosted service would send, newest first.</p>
  ${mails.map(article).join('') || '<p>Nothing yet.</p>'}
</html>`;

export function outboxRoutes(app: FastifyInstance, outbox: Outbox): void {
  app.get('/outbox', (_request, reply) => reply.type('text/html; charset=utf-8').send(page(outbox.list())));
  app.get('/outbox.json', () => outbox.list());
}
