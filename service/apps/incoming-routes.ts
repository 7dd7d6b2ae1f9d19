import { FastifyInstance, FastifyRequest } from 'fastify';

import type { Integration } from '@common/protocol/org-records';

import { bearerOf } from '../accounts/caller';
import { chatById } from '../chat/chats/chat';
import { mayPost, requireChat } from '../chat/chats/chat-access';
import { Conversation, postMessage } from '../chat/messages/posting';
import { ServiceContext } from '../core/context';
import { isLongText, isObject } from '../core/fields';
import { parseJson } from '../core/http';
import { badRequest, forbidden, notFound, unauthorized } from '../core/http-error';
import { hashOf } from '../core/secrets';
import { integrationOf } from './integrations';
import { webhooksOf } from './webhooks';

/** What systems outside can do with the token of their app: write messages. */
export function incomingRoutes(app: FastifyInstance, context: ServiceContext): void {
  void app.register(async (routes) => {
    // Scripts often name a wrong type or none, and only who has the token learns what is wrong with the body.
    routes.removeAllContentTypeParsers();
    routes.addContentTypeParser('*', { parseAs: 'string' }, (_request, text, done) => done(null, text));

    routes.post<{ Params: { webhookId: string } }>('/api/hooks/:webhookId', (request, reply) => {
      context.db.transaction(() => {
        const sender = senderOf(context, request);
        const webhook = webhooksOf(context.db, sender.id).find(({ id }) => id === request.params.webhookId);
        if (!webhook) {
          throw unknownSender();
        }
        if (sender.status !== 'Enabled' || webhook.status !== 'Enabled') {
          throw forbidden('This webhook is disabled.');
        }
        write(context, request, sender, targetOf(context, webhook.targetId));
      });
      return reply.code(204).send();
    });

    routes.post<{ Params: { channelId: string } }>(
      '/api/bots/channels/:channelId/messages',
      (request, reply) => {
        context.db.transaction(() => {
          const sender = senderOf(context, request);
          if (sender.type !== 'Bot') {
            throw unknownSender();
          }
          if (sender.status !== 'Enabled') {
            throw forbidden('This bot is disabled.');
          }
          const caller = { userId: sender.botUser?.userId ?? '' };
          const opened = requireChat({ context, caller }, request.params.channelId);
          if (opened.channel.type === 'Direct' || !mayPost(context, opened)) {
            throw forbidden('This bot may not post here.');
          }
          write(context, request, sender, opened);
        });
        return reply.code(204).send();
      },
    );
  });
}

const unknownSender = () => unauthorized('The token or the address is wrong.');

function senderOf(context: ServiceContext, request: FastifyRequest): Integration {
  const row = context.db.get<{ id: string; org_id: string }>(
    'SELECT id, org_id FROM integrations WHERE token_hash = ?',
    hashOf(bearerOf(request) ?? ''),
  );
  if (!row) {
    throw unknownSender();
  }
  return integrationOf(context, row.org_id, row.id);
}

function targetOf({ db }: ServiceContext, chatId: string): Conversation {
  const chat = chatById(db, chatId);
  const channel = chat?.parentId ? chatById(db, chat.parentId) : chat;
  if (!chat || !channel || chat.archivedAt || channel.archivedAt) {
    throw notFound('The chat of this webhook is archived.');
  }
  return { chat, channel };
}

function write(
  context: ServiceContext,
  request: FastifyRequest,
  { id: integrationId, botUser }: Integration,
  conversation: Conversation,
): void {
  const message = {
    userId: botUser?.userId,
    body: [{ type: 'TextMessageBlock', text: textIn(request.body) }],
    isBotMessage: true,
    integrationId,
  } as const;
  postMessage(
    { context, publish: (audience, event) => request.publish(audience, event) },
    conversation,
    message,
  );
}

function textIn(body: unknown): string {
  let content: unknown;
  try {
    content = parseJson(String(body));
  } catch {
    // Says the same as for any other wrong body.
  }
  const text = isObject(content) ? content['text'] : undefined;
  if (!isLongText(text) || !text.trim()) {
    throw badRequest('The body has to be JSON with a text: {"text": "…"}');
  }
  return text;
}
