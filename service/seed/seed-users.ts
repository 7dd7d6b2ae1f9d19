import { randomUUID } from 'node:crypto';

import { ServiceContext } from '../core/context';
import { storePicture } from '../people/pictures';
import { UserProfile } from '../people/users';
import { SeedPerson } from './people';
import { drawBot } from './portraits/bot';
import { drawPortrait } from './portraits/portrait';
import { BOTS, PORTRAITS } from './portraits/portraits';

export interface UserSeed {
  readonly orgId: string;
  readonly person: SeedPerson;
  readonly avatarColor: number;
  /** None for people who haven't chosen a password yet. */
  readonly passwordHash?: string;
  /** The org that a connected user comes from. */
  readonly homeOrgId?: string;
}

export function insertUser(context: ServiceContext, seed: UserSeed): string {
  const { db } = context;
  const { orgId, person, avatarColor, passwordHash, homeOrgId } = seed;
  const { firstName, lastName, email, roles = [], userType = 'Internal' } = person;
  const id = randomUUID();
  const personId = email ? insertPerson(context, email) : null;
  const home =
    homeOrgId && personId
      ? db.get<{ id: string }>('SELECT id FROM users WHERE org_id = ? AND person_id = ?', homeOrgId, personId)
      : undefined;
  const record: UserProfile = {
    ...(email && { email }),
    firstName,
    lastName,
    fullName: `${firstName} ${lastName}`.trim(),
    nickname: person.nickname,
    jobTitle: person.jobTitle,
    location: person.location,
    timezone: person.timezone,
    avatarColor,
    status: person.isInvited ? 'invited' : 'active',
    userType,
    roles: (['Member', ...roles] as const).map((role) => ({ role })),
    isGuestUser: person.isGuestUser ?? false,
    isConnectedUser: home !== undefined,
  };
  db.run(
    'INSERT INTO users (id, org_id, person_id, home_user_id, record, password_hash) VALUES (?, ?, ?, ?, ?, ?)',
    id,
    orgId,
    personId,
    home?.id ?? null,
    JSON.stringify(record),
    (personId && !home && !person.isInvited && passwordHash) || null,
  );
  if (person.isInvited) {
    db.run('UPDATE users SET is_registered = 0 WHERE id = ?', id);
  }
  insertFormerStatuses(context, id, person);
  return id;
}

/** Gives a person of the demo, or a bot, their face. */
export function insertPicture({ db }: ServiceContext, userId: string, person: SeedPerson): void {
  const picture = pictureOf(person);
  if (picture) {
    storePicture(db, userId, { type: 'image/svg+xml', content: Buffer.from(picture) });
  }
}

export function insertPerson({ db }: ServiceContext, email: string): string {
  db.run('INSERT OR IGNORE INTO persons (id, email) VALUES (?, ?)', randomUUID(), email);
  return db.get<{ id: string }>('SELECT id FROM persons WHERE email = ?', email)?.id ?? '';
}

/** Most people have a photo; the others show their initials. */
function pictureOf({ email, firstName }: SeedPerson): string | undefined {
  const portrait = PORTRAITS[email?.split('@')[0] ?? ''];
  const bot = email ? undefined : BOTS[firstName];
  return portrait ? drawPortrait(portrait) : bot && drawBot(bot);
}

function insertFormerStatuses({ db }: ServiceContext, userId: string, { statuses = [] }: SeedPerson): void {
  const yesterday = new Date(Date.now() - 86_400_000).toISOString();
  for (const status of statuses) {
    const id = randomUUID();
    db.run(
      'INSERT INTO user_statuses (id, user_id, record, set_at, ended_at) VALUES (?, ?, ?, ?, ?)',
      id,
      userId,
      JSON.stringify({ ...status, id, userId, status: 'Active' }),
      yesterday,
      yesterday,
    );
  }
}
