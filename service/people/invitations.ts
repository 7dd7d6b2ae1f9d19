import { FIELD_LENGTH_LIMITS, lengthProblem } from '@common/people/field-length-limits';
import type { AccountReportEntry } from '@common/protocol/people-records';

import { clientAddress } from '../accounts/mailed-links';
import { mailRegistration } from '../accounts/registration/registrations';
import { requirePermission } from '../accounts/rights';
import { ServiceContext } from '../core/context';
import { Call, Endpoints } from '../core/endpoints';
import { isEmail, isFlag, isIdList, isText, readFields, required, requiredField } from '../core/fields';
import { badRequest } from '../core/http-error';
import { recomputeDerivedGroups } from '../groups/derived-groups';
import { insertUser } from '../seed/seed-users';
import { convertGuests } from './administration';
import { activeMembers, changeProfile } from './users';

const MOST_ROWS = 50;
/** More than anybody types. Each of them is looked up, and may get a mail. */
const MOST_ADDRESSES = 1000;
const PROFILE_FIELDS = ['firstName', 'lastName', 'nickname', 'jobTitle', 'location'] as const;

/** Somebody who is asked into the org. */
interface Invited extends Partial<Record<(typeof PROFILE_FIELDS)[number], string>> {
  readonly email: string;
  readonly isGuestUser?: boolean;
}

interface Account {
  readonly id: string;
  readonly isPending: number;
  readonly isGone: number;
  readonly isGuest: number;
}

const isEmailList = (value: unknown): value is readonly string[] =>
  Array.isArray(value) && value.length <= MOST_ADDRESSES && value.every(isEmail);
const isList = (value: unknown): value is readonly unknown[] => Array.isArray(value);

/** Ways for new people into the org. All of them lead through a mail to the registration. */
export function invitationRoutes(on: Endpoints): void {
  on.post('/users/invite', (call) => {
    requirePermission(call.context, call.caller, 'halvio.user|invite');
    const fields = readFields(call.body, {
      newUsers: isEmailList,
      newGuests: isEmailList,
      inviteRedirectUrl: isText,
    });
    const people = [
      ...(fields.newUsers ?? []).map((email) => ({ email: email.trim() })),
      ...(fields.newGuests ?? []).map((email) => ({ email: email.trim(), isGuestUser: true })),
    ];
    const address = clientAddress(call.context, required(fields.inviteRedirectUrl, 'inviteRedirectUrl'));
    requireNew(call, people);
    const waiting = invite(call, people, address);
    waiting.forEach((id) => mailRegistration(call.context, id, address));
  });

  // Sending the same rows again does no harm: whoever has been added by then is left alone.
  on.post('/users/bulk', (call) => {
    requirePermission(call.context, call.caller, 'halvio.user|invite');
    const fields = readFields(call.body, { users: isList, inviteRedirectUrl: isText });
    const rows = required(fields.users, 'users');
    if (rows.length > MOST_ROWS) {
      throw badRequest(`At most ${MOST_ROWS} people can be imported at once.`);
    }
    const address = clientAddress(call.context, required(fields.inviteRedirectUrl, 'inviteRedirectUrl'));
    invite(call, rows.map(personIn), address);
  });

  on.post('/users/sendWelcomeEmails', (call) => {
    const { context, caller, body } = call;
    requirePermission(context, caller, 'halvio.user|invite');
    const address = clientAddress(context, requiredField(body, 'loginRedirectUrl', isText));
    const userIds = requiredField(body, 'userIds', isIdList);
    const pending = activeMembers(context, caller.orgId, userIds).filter(
      ({ status }) => status === 'invited',
    );
    if (pending.length === 0) {
      throw badRequest('Only people who have not joined yet get a welcome mail.');
    }
    pending.forEach(({ id }) => mailRegistration(context, id, address));
  });

  // Says nothing about accounts in other orgs.
  on.post('/users/accountReport', ({ context, caller, body }) => {
    requirePermission(context, caller, 'halvio.user|invite');
    return requiredField(body, 'emailAddresses', isEmailList).map((emailAddress): AccountReportEntry => {
      const account = accountOf(context, caller.orgId, emailAddress);
      const isHere = account !== undefined && !account.isGone;
      return { emailAddress, isInOrg: isHere, isPending: isHere && Boolean(account.isPending) };
    });
  });
}

/** Nobody is invited while somebody on the list is here already: who sent it would wait for them. */
function requireNew({ context, caller }: Call, people: readonly Invited[]): void {
  const here = people.flatMap(({ email }) => {
    const account = accountOf(context, caller.orgId, email);
    return account && !account.isGone && !account.isPending ? email : [];
  });
  if (here.length > 0) {
    throw badRequest(`Already in your organization: ${[...new Set(here)].join(', ')}`);
  }
}

/** Reads a row of an import. Clients check rows too, but nobody has to send them with ours. */
function personIn(row: unknown, index: number): Invited {
  const { isGuestUser, email, ...texts } = readFields(row, {
    email: isEmail,
    firstName: isText,
    lastName: isText,
    nickname: isText,
    jobTitle: isText,
    location: isText,
    isGuestUser: isFlag,
  });
  const person = { email: required(email, 'email').trim() };
  const profile = Object.fromEntries(
    PROFILE_FIELDS.flatMap((field) => {
      const text = texts[field]?.trim();
      return text ? [[field, text]] : [];
    }),
  );
  for (const [field, text] of Object.entries({ ...person, ...profile })) {
    const name = field as keyof typeof FIELD_LENGTH_LIMITS;
    if (lengthProblem(name, text)) {
      const { min, max } = FIELD_LENGTH_LIMITS[name];
      throw badRequest(`Row ${index + 1}: "${field}" has to have ${min} to ${max} characters.`);
    }
  }
  return { ...person, ...profile, isGuestUser };
}

/**
 * Adds those whom the org doesn't have yet, and mails them. Returns the others who have been invited before and still
 * haven't joined: they come in as what they were invited last.
 */
function invite(call: Call, people: readonly Invited[], address: string): string[] {
  const { context, caller, publish } = call;
  const { orgId } = caller;
  const added = new Set<string>();
  const waiting = new Set<string>();
  for (const person of people) {
    const account = accountOf(context, orgId, person.email);
    if (!account) {
      added.add(addUser(context, orgId, person));
    } else if (account.isGone) {
      added.add(bringBack(context, account.id, person));
    } else if (account.isPending) {
      if (Boolean(account.isGuest) !== (person.isGuestUser ?? false)) {
        convertGuests(call, [account.id], person.isGuestUser ?? false);
      }
      waiting.add(account.id);
    }
  }
  if (added.size > 0) {
    added.forEach((id) => mailRegistration(context, id, address));
    publish({ orgId }, { type: 'UsersAdded', userIds: [...added] });
    recomputeDerivedGroups(call, orgId, [...added]);
  }
  return [...waiting].filter((id) => !added.has(id));
}

/** The user with this address, even a former one. Who only visits the org through a connection counts while they do. */
function accountOf({ db }: ServiceContext, orgId: string, email: string): Account | undefined {
  return db.get<Account>(
    `SELECT users.id, NOT is_registered AS isPending, removed_at IS NOT NULL AS isGone,
       record ->> 'isGuestUser' AS isGuest
     FROM users JOIN persons ON persons.id = person_id
     WHERE email = ? AND org_id = ? AND (home_user_id IS NULL OR removed_at IS NULL)
     ORDER BY removed_at IS NOT NULL`,
    email.trim(),
    orgId,
  );
}

function addUser(context: ServiceContext, orgId: string, invited: Invited): string {
  const count = context.db.get<{ count: number }>(
    'SELECT count(*) AS count FROM users WHERE org_id = ?',
    orgId,
  )?.count;
  return insertUser(context, {
    orgId,
    person: { firstName: '', lastName: '', ...invited, isInvited: true },
    avatarColor: ((count ?? 0) % 8) + 1,
  });
}

/** Whoever returns is the same user as before, so that their messages are theirs, but begins anew in all else. */
function bringBack(context: ServiceContext, userId: string, person: Invited): string {
  const { db } = context;
  const { isGuestUser = false, ...profile } = person;
  db.run(
    `UPDATE users SET removed_at = NULL, is_registered = 0, password_hash = NULL, default_mfa_method = NULL
     WHERE id = ?`,
    userId,
  );
  // A phone that was lost meanwhile must not lock them out, and a key of before must not let anybody in.
  db.run('DELETE FROM second_factors WHERE member_id = ?', userId);
  db.run(
    'UPDATE sessions SET revoked_at = ? WHERE member_id = ? AND revoked_at IS NULL',
    new Date().toISOString(),
    userId,
  );
  changeProfile(context, userId, {
    ...profile,
    ...(profile.firstName && profile.lastName && { fullName: `${profile.firstName} ${profile.lastName}` }),
    status: 'invited',
    isGuestUser,
    roles: [{ role: 'Member' }],
  });
  return userId;
}
