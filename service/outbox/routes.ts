import { FastifyInstance } from 'fastify';

import { page } from '../site/page';
import { Outbox, OutgoingMail } from './outbox';

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

const escaped = (text: string) => text.replace(/[&<>"]/g, (character) => ENTITIES[character] ?? character);

const article = ({ to, subject, text, code, link }: OutgoingMail) => `
  <article>
    <h2>${escaped(subject)}</h2>
    <p class="second">${escaped(to)}</p>
    <p>${escaped(text)}</p>
    ${code ? `<p class="code">${escaped(code)}</p>` : ''}
    ${link ? `<p><a href="${escaped(link)}">${escaped(link)}</a></p>` : ''}
  </article>`;

const HEAD = `<meta http-equiv="refresh" content="3">
  <style>
    article { margin: 12px 0; padding: 14px 16px 4px; border: 1px solid var(--line); border-radius: 10px; }
    h2 { margin: 0; }
    .code { font-size: 26px; font-weight: 650; line-height: 34px; letter-spacing: 0.12em; }
  </style>`;

const outboxPage = (mails: readonly OutgoingMail[]) =>
  page(
    'Outbox',
    `<p class="second">Mails and codes that the hosted service would send, newest first.</p>
  ${mails.map(article).join('') || '<p>Nothing yet.</p>'}`,
    HEAD,
  );

export function outboxRoutes(app: FastifyInstance, outbox: Outbox): void {
  app.get('/outbox', (_request, reply) =>
    reply.type('text/html; charset=utf-8').send(outboxPage(outbox.list())),
  );
  app.get('/outbox.json', () => outbox.list());
}
