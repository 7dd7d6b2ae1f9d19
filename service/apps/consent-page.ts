import { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';

import { escapeHtml } from '@common/messages/html';

import { isText, readFields } from '../core/fields';
import { FORM_STYLES, formBodies, page } from '../site/page';

interface ConsentPage<Asked> {
  /** What the request with this token is about; nothing once it has been answered or is too old. */
  find(token: string): Asked | undefined;
  question(asked: Asked): string;
  answer(asked: Asked, request: FastifyRequest, reply: FastifyReply): FastifyReply;
  /** Where people get a new link. */
  readonly source: string;
}

/**
 * A page on which an app outside would ask for access to something of its own or of Halvio's. Whoever merely opens the
 * address has agreed to nothing.
 */
export function consentPage<Asked>(
  app: FastifyInstance,
  path: string,
  { find, question, answer, source }: ConsentPage<Asked>,
): void {
  const refusal = page(
    'This link no longer works',
    `<p>It works once, for a few minutes. Please start again from ${source} in Halvio.</p>`,
  );
  const asking =
    (respond: (asked: Asked, request: FastifyRequest, reply: FastifyReply) => FastifyReply) =>
    (request: FastifyRequest, reply: FastifyReply) => {
      const asked = find(readFields(request.query, { request: isText }).request ?? '');
      return asked ? respond(asked, request, reply) : showPage(reply, refusal, 410);
    };
  void app.register(async (pages) => {
    formBodies(pages);
    pages.get(
      path,
      asking((asked, _request, reply) => showPage(reply, question(asked))),
    );
    pages.post(path, asking(answer));
  });
}

/** `text` and `fields` are HTML. */
export const consentForm = (appName: string, text: string, fields = ''): string =>
  page(
    escapeHtml(appName),
    `<p class="second">${text}</p>
    <form method="post">
      ${fields}
      <button name="answer" value="allow">Allow</button>
      <button name="answer" value="deny" class="quiet">Deny</button>
    </form>`,
    FORM_STYLES,
  );

export const showPage = (reply: FastifyReply, html: string, status = 200): FastifyReply =>
  reply.code(status).type('text/html; charset=utf-8').header('Cache-Control', 'no-store').send(html);
