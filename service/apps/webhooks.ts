/*
 * Keeps webhooks in the database, with the id and the app in columns and everything else as JSON
 * in one record. Reading merges the id back into the parsed record, and a change writes the whole
 * record anew.
 */
import { randomUUID } from 'node:crypto';

import type { NewWebhook, Webhook, WebhookChanges } from '@common/protocol/integration-records';

import { Database } from '../core/database';
import { found } from '../core/http-error';

interface WebhookRow {
  readonly id: string;
  readonly record: string;
}

const toWebhook = ({ id, record }: WebhookRow): Webhook => ({
  ...(JSON.parse(record) as Omit<Webhook, 'id'>),
  id,
});

/**
 * The ids are random, so rowid is what lists webhooks in the order they were added.
 */
export const webhooksOf = (db: Database, integrationId: string): Webhook[] =>
  db
    .all<WebhookRow>('SELECT * FROM webhooks WHERE integration_id = ? ORDER BY rowid', integrationId)
    .map(toWebhook);

/** A webhook of an app; 404 if there is none with this id. */
export const webhookOf = (db: Database, integrationId: string, id: string): Webhook =>
  toWebhook(
    found(
      db.get<WebhookRow>('SELECT * FROM webhooks WHERE integration_id = ? AND id = ?', integrationId, id),
      'There is no such webhook.',
    ),
  );

export function insertWebhook(db: Database, integrationId: string, webhook: NewWebhook): string {
  const id = randomUUID();
  const now = new Date().toISOString();
  db.run(
    'INSERT INTO webhooks (id, integration_id, record) VALUES (?, ?, ?)',
    id,
    integrationId,
    JSON.stringify({ ...webhook, status: 'Enabled', createdAt: now, updatedAt: now }),
  );
  return id;
}

/**
 * Merges into the webhook it is given, not into a fresh read, so callers should pass one they have
 * just loaded. A key in the changes that is undefined hides the old value and is then dropped by
 * JSON.stringify, which is how a description gets cleared.
 */
export function changeWebhook(db: Database, { id, ...webhook }: Webhook, changes: WebhookChanges): void {
  const record = { ...webhook, ...changes, updatedAt: new Date().toISOString() };
  db.run('UPDATE webhooks SET record = ? WHERE id = ?', JSON.stringify(record), id);
}
