import { randomBytes } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import { hashPassword } from '../accounts/passwords/passwords';
import { ServiceContext } from '../core/context';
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
  const password = demoPassword(folder);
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

/** Creates the password at the first start and stores it beside the data. */
function demoPassword(folder?: string): string {
  const password = `demo-${randomBytes(6).toString('base64url')}`;
  if (!folder) {
    return password;
  }
  const path = join(folder, 'demo-password.txt');
  try {
    writeFileSync(path, password, { flag: 'wx', mode: 0o600 });
    return password;
  } catch {
    return readFileSync(path, 'utf8');
  }
}
