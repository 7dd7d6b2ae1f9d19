import type { IntegrationCredentials } from '@common/protocol/integration-records';

import { ServiceContext } from '../core/context';
import { hashOf, newToken } from '../core/secrets';

/** Gives an app new credentials. The old ones stop working, and nobody can read these again. */
export function issueCredentials(
  { db, secrets }: ServiceContext,
  integrationId: string,
  isBot: boolean,
): IntegrationCredentials {
  const token = newToken();
  const signingSecret = isBot ? newToken() : undefined;
  db.run(
    'UPDATE integrations SET token_hash = ?, signing_secret = ? WHERE id = ?',
    hashOf(token),
    signingSecret ? secrets.encrypt(signingSecret) : null,
    integrationId,
  );
  return { token, ...(signingSecret && { signingSecret }) };
}

/** The secret that proves to a bot who is calling; nothing if it has none that can be read. */
export function signingSecretOf({ db, secrets }: ServiceContext, integrationId: string): string | undefined {
  const row = db.get<{ secret: string | null }>(
    'SELECT signing_secret AS secret FROM integrations WHERE id = ?',
    integrationId,
  );
  return row?.secret ? secrets.decrypt(row.secret) : undefined;
}
