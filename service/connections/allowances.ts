/*
 * Decides whether visitors may do what a setting of their connections governs. The query looks for
 * a counterexample: a user with a home_user_id, not removed, for whom no visited connection has
 * the setting on. Finding none means yes, so an empty list of users is allowed.
 */
import type { ExternalConnectionSettings } from '@common/protocol/connection-records';

import { ServiceContext } from '../core/context';
import { forbidden } from '../core/http-error';

/**
 * Whether the connections of all these users allow something. A visitor needs one that does; everybody else is
 * always allowed.
 */
export const connectionsAllow = (
  { db }: ServiceContext,
  userIds: readonly string[],
  setting: Exclude<keyof ExternalConnectionSettings, 'groupsThatCanJoin'>,
): boolean =>
  !db.get(
    `SELECT 1 FROM users
     WHERE id IN (SELECT value FROM json_each(?)) AND home_user_id IS NOT NULL AND removed_at IS NULL
       AND NOT EXISTS (
         SELECT 1 FROM connection_visits JOIN external_connections ON external_connections.id = connection_id
         WHERE user_id = users.id AND external_connections.record ->> ?)`,
    JSON.stringify(userIds),
    setting,
  );

/**
 * One visitor among the users whose connections don't allow it is enough to throw.
 */
export function requireDirectMessages(context: ServiceContext, userIds: readonly string[]): void {
  if (!connectionsAllow(context, userIds, 'allowDirectMessages')) {
    throw forbidden('The connection between the organizations doesn’t allow direct messages.');
  }
}
