import { randomBytes } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import { hashPassword } from '../accounts/passwords/passwords';
import { ServiceContext } from '../core/context';
import { ORGS } from './people';
import { seedOrgs } from './seed-orgs';

export interface DemoAccount {
  readonly email: string;
  readonly password: string;
}

/** Fills an empty database with two demo organizations. Existing data stays as it is. */
export async function seed(context: ServiceContext, folder?: string): Promise<readonly DemoAccount[]> {
  const password = demoPassword(folder);
  if (!context.db.get('SELECT id FROM orgs LIMIT 1')) {
    const passwordHash = await hashPassword(password);
    context.db.transaction(() => seedOrgs(context, ORGS, passwordHash));
  }
  return (ORGS[0]?.people ?? []).slice(0, 2).map(({ email = '' }) => ({ email, password }));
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
