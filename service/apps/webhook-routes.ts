/*
 * Serves the HTTP routes with which managers list, read, create, change and delete the webhooks of
 * an app. Each handler first goes through appWithWebhooks, directly or by way of webhookIn, so the
 * caller and the type of the app are checked before a webhook is touched. Writes come before the
 * event that tells managers about them.
 */
import type { IntegrationSocketMessage, Webhook } from '@common/protocol/integration-records';

import { requireChat } from '../chat/chats/chat-access';
import { Call, Endpoints } from '../core/endpoints';
import { isOneOf, isText, readFields, required } from '../core/fields';
import { badRequest } from '../core/http-error';
import { tellManagers } from './app-events';
import { appIn, requireManager } from './integration-routes';
import { changeWebhook, insertWebhook, webhookOf, webhooksOf } from './webhooks';

const WEBHOOKS = '/integrations/:id/webhooks';
const WEBHOOK = `${WEBHOOKS}/:webhookId` as const;

/** The addresses at which an app takes messages. Only those who manage apps see them. */
export function webhookRoutes(on: Endpoints): void {
  on.get(WEBHOOKS, (call) => webhooksOf(call.context.db, appWithWebhooks(call)));
  on.get(WEBHOOK, (call) => webhookIn(call));

  on.create(WEBHOOKS, (call) => {
    const appId = appWithWebhooks(call);
    // A new webhook starts as Enabled whatever status the body names, because insertWebhook sets
    // it.
    const fields = readFields(call.body, { ...SHAPE, action: isOneOf('PostMessage') });
    const id = insertWebhook(call.context.db, appId, {
      name: nameIn(required(fields.name, 'name')),
      description: fields.description,
      targetType: 'Channel',
      targetId: readable(call, required(fields.targetId, 'targetId')),
      action: 'PostMessage',
    });
    tell(call, 'WebhookCreated', webhookOf(call.context.db, appId, id));
    return id;
  });
  on.put(WEBHOOK, (call) => {
    const webhook = webhookIn(call);
    const { name, description, targetId, status } = readFields(call.body, SHAPE);
    // Only keys that are present here replace stored values. A body with just a status keeps name
    // and description, while one with just a name clears the description. A chat that stays the
    // same isn't checked again, so a manager who can't read it can still rename the webhook.
    changeWebhook(call.context.db, webhook, {
      // Clients leave out an empty description, but only beside a name.
      ...(name !== undefined && { name: nameIn(name), description }),
      ...(targetId !== undefined && targetId !== webhook.targetId && { targetId: readable(call, targetId) }),
      ...(status && { status }),
    });
    // Read again, because the webhook from above still has the values from before the change.
    tell(call, 'WebhookUpdated', webhookIn(call));
  });
  on.delete(WEBHOOK, (call) => {
    // The lookup ties the webhook to the app in the path and gives a 404 otherwise. The DELETE
    // goes by id alone and relies on it.
    const { id } = webhookIn(call);
    call.context.db.run('DELETE FROM webhooks WHERE id = ?', id);
    tellManagers(call, call.caller.orgId, { type: 'WebhookDeleted', webhookId: id });
  });
}

/**
 * Shared by creating and changing, so no field is mandatory here; the create route asks for name
 * and targetId itself.
 */
const SHAPE = {
  name: isText,
  description: isText,
  targetType: isOneOf('Channel'),
  targetId: isText,
  status: isOneOf('Enabled', 'Disabled'),
};

function appWithWebhooks(call: Call<'id'>): string {
  requireManager(call);
  const { id, type } = appIn(call);
  if (type !== 'IncomingWebhook') {
    throw badRequest('This app has no webhooks.');
  }
  return id;
}

const webhookIn = (call: Call<'id' | 'webhookId'>): Webhook =>
  webhookOf(call.context.db, appWithWebhooks(call), call.params.webhookId);

function nameIn(name: string): string {
  if (!name) {
    throw badRequest('A webhook needs a name.');
  }
  return name;
}

/** Nobody lets an app write into a chat that they can't read. */
const readable = (call: Call, chatId: string): string => requireChat(call, chatId).chat.id;

/**
 * The event carries neither the description nor the times; clients that need them have to fetch
 * the webhook.
 */
function tell(call: Call, type: 'WebhookCreated' | 'WebhookUpdated', webhook: Webhook): void {
  const { id: webhookId, name, targetType, targetId, action, status } = webhook;
  const event: IntegrationSocketMessage = { type, webhookId, name, targetType, targetId, action, status };
  tellManagers(call, call.caller.orgId, event);
}
