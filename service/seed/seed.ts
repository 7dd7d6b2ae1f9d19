import { randomBytes, randomUUID } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import type { Org, User } from '@client/core/records/people-records';

import { hashPassword } from '../accounts/passwords';
import { ServiceContext } from '../core/context';
import { ORG, PEOPLE, SeedPerson } from './people';

export interface DemoAccount {
  readonly email: string;
  readonly password: string;
}

const emailOf = ({ firstName }: SeedPerson) =>
  `${firstName
    .normalize('NFD')
    .replace(/[^a-z]/gi, '')
    .toLowerCase()}@${ORG.domain}`;

/** Fills an empty database with a believable organization; later starts find it as it was left. */
export async function seed(context: ServiceContext, folder?: string): Promise<readonly DemoAccount[]> {
  const password = demoPassword(folder);
  if (!context.db.get('SELECT id FROM orgs LIMIT 1')) {
    const passwordHash = await hashPassword(password);
    context.db.transaction(() => seedPeople(context, passwordHash));
  }
  return PEOPLE.slice(0, 2).map((person) => ({ email: emailOf(person), password }));
}

/** Made at the first start and kept beside the data. */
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

function seedPeople({ db }: ServiceContext, passwordHash: string): void {
  const orgId = randomUUID();
  const org: Org = { id: orgId, rowVersion: '1', name: ORG.name, stytchOrgId: ORG.stytchId, avatarColor: 2 };
  db.run(
    'INSERT INTO orgs (id, stytch_id, record) VALUES (?, ?, ?)',
    orgId,
    ORG.stytchId,
    JSON.stringify(org),
  );
  PEOPLE.forEach((person, index) => {
    const email = emailOf(person);
    const personId = randomUUID();
    const user: User = {
      id: randomUUID(),
      rowVersion: '1',
      email,
      firstName: person.firstName,
      lastName: person.lastName,
      fullName: `${person.firstName} ${person.lastName}`,
      jobTitle: person.jobTitle,
      location: person.location,
      timezone: person.timezone,
      avatarColor: (index % 8) + 1,
      status: 'active',
      isActive: true,
      userType: 'Internal',
      roles: [{ role: person.role ?? 'Member' }],
    };
    db.run('INSERT INTO persons (id, email, password_hash) VALUES (?, ?, ?)', personId, email, passwordHash);
    db.run(
      'INSERT INTO users (id, org_id, person_id, record) VALUES (?, ?, ?, ?)',
      user.id,
      orgId,
      personId,
      JSON.stringify(user),
    );
  });
}
