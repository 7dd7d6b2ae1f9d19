import { randomBytes } from 'node:crypto';

import { hashPassword } from '../accounts/passwords/passwords';
import { ServiceContext } from '../core/context';
import { storedSecret } from '../core/secrets';
import { ORGS } from './people';
import { seedBigOrg } from './seed-big-org';
import { seedOrgs } from './seed-orgs';

export interface DemoAccount {
  readonly email: string;
  readonly password: string;
}

/**
 * Fills an empty database with demo organizations. Existing data stays as it is. One more organization has as many
 * people as are asked for.
 */
export async function seed(
  context: ServiceContext,
  folder: string | undefined,
  people: number | undefined,
): Promise<readonly DemoAccount[]> {
  const fresh = `demo-${randomBytes(6).toString('base64url')}`;
  const password = folder ? storedSecret(folder, 'demo-password.txt', fresh) : fresh;
  const known = (ORGS[0]?.people ?? []).slice(0, 2);
  const isEmpty = !context.db.get('SELECT id FROM orgs LIMIT 1');
  if (isEmpty || people) {
    const passwordHash = await hashPassword(password);
    context.db.transaction(() => {
      if (isEmpty) {
        seedOrgs(context, ORGS, passwordHash);
      }
      if (people) {
        seedBigOrg(context, people, known, passwordHash);
      }
    });
  }
  return known.map(({ email = '' }) => ({ email, password }));
}
