import { FastifyInstance, FastifyRequest } from 'fastify';

import { escapeHtml } from '@common/messages/html';

import { forbidden } from '../core/http-error';
import { page } from '../site/page';
import { Outbox, OutgoingMail } from './outbox';

const article = ({ to, subject, text, code, link }: OutgoingMail) => `
  <article>
    <h2>${escapeHtml(subject)}</h2>
    <p class="second">${escapeHtml(to)}</p>
    <p>${escapeHtml(text)}</p>
    ${code ? `<p class="code">${escapeHtml(code)}</p>` : ''}
    ${link ? `<p><a href="${escapeHtml(link)}">${escapeHtml(link)}</a></p>` : ''}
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

const LOOPBACK = /^(localhost|127(\.\d{1,3}){3}|\[::1\])$/i;
const MARKS_OF_PROXIES = /^(forwarded|via|x-forwarded-.+|x-real-ip)$/;

/**
 * Whoever reads the outbox can sign in as anybody, so only people at this machine may. The name in the request also
 * keeps out pages of other sites whose own name has been turned to this machine.
 */
function requireHere({ hostname, headers }: FastifyRequest): void {
  if (!LOOPBACK.test(hostname) || Object.keys(headers).some((name) => MARKS_OF_PROXIES.test(name))) {
    throw forbidden('The outbox opens only on the machine that the service runs on, at localhost.');
  }
}

export function outboxRoutes(app: FastifyInstance, outbox: Outbox): void {
  app.get('/outbox', (request, reply) => {
    requireHere(request);
    return reply.type('text/html; charset=utf-8').send(outboxPage(outbox.list()));
  });
  app.get('/outbox.json', (request) => {
    requireHere(request);
    return outbox.list();
  });
}
