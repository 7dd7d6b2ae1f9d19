import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';

import { accepts } from '../accounts/auth-records';
import { findMember } from '../accounts/members';
import { hashPassword, isPassword } from '../accounts/passwords/passwords';
import { ServiceContext } from '../core/context';
import { storedSecret } from '../core/secrets';
import { ORGS } from './people';
import { seedBigOrg } from './seed-big-org';
import { seedOrgs } from './seed-orgs';

export interface DemoAccount {
  readonly email: string;
  /** Unless the person has chosen another one, or the file with it is lost. */
  readonly password?: string;
}

const PASSWORD_FILE = 'demo-password.txt';

/**
 * Fills an empty database with demo organizations. Existing data stays as it is. One more organization has as many
 * people as are asked for.
 */
export async function seed(
  context: ServiceContext,
  folder: string | undefined,
  people: number | undefined,
): Promise<readonly DemoAccount[]> {
  const known = (ORGS[0]?.people ?? []).slice(0, 2);
  const isEmpty = !context.db.get('SELECT id FROM orgs LIMIT 1');
  const fresh = `demo-${randomBytes(6).toString('base64url')}`;
  // A new password opens nothing that is there already, so it isn't kept in place of a lost one.
  const isStored = folder && (isEmpty || people || existsSync(join(folder, PASSWORD_FILE)));
  const password = isStored ? storedSecret(folder, PASSWORD_FILE, fresh) : fresh;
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
  const accounts: DemoAccount[] = [];
  for (const { email = '' } of known) {
    const member = findMember(context.db, email, ORGS[0]?.stytchOrgId ?? '');
    if (member && accepts(context, member.id, 'password')) {
      accounts.push({ email, ...((await isPassword(password, member.passwordHash)) && { password }) });
    }
  }
  return accounts;
}
