import { FIELD_LENGTH_LIMITS } from '@common/people/field-length-limits';
import type { User } from '@common/protocol/people-records';

import { isOwnerOrAdmin } from '../accounts/rights';
import { connectionsAllow } from '../connections/allowances';
import { Call } from '../core/endpoints';
import { isText, isTimezone, orNull, readFields } from '../core/fields';
import { badRequest, forbidden } from '../core/http-error';
import { orgById } from '../orgs/orgs';
import { userById } from './users';

const FIELDS = ['firstName', 'lastName', 'nickname', 'jobTitle', 'location'] as const;

type ProfileField = (typeof FIELDS)[number];
type ProfileChanges = Partial<Record<ProfileField | 'fullName' | 'timezone', string | null>>;

const TEXT = orNull(isText);

/** The changes that the request asks for. It is refused if one of them isn't the caller's to make. */
export function profileChanges(
  { context, caller, body }: Pick<Call, 'context' | 'caller' | 'body'>,
  user: User,
): ProfileChanges {
  const asked = readFields(body, {
    firstName: TEXT,
    lastName: TEXT,
    nickname: TEXT,
    jobTitle: TEXT,
    location: TEXT,
    timezone: orNull(isTimezone),
  });
  // Forms also send fields that can't be changed, so values that are still the same are ignored.
  const changes = Object.fromEntries(
    Object.entries(asked).filter(([field, value]) => (value || '') !== (user[field as ProfileField] ?? '')),
  ) as ProfileChanges;
  const fields = Object.keys(changes) as (keyof ProfileChanges)[];

  const policy = orgById(context, caller.orgId).profileFieldEditPolicy ?? 'User';
  const isManager = isOwnerOrAdmin(userById(context, caller.userId));
  const isSelf = user.id === caller.userId;
  const mayChange = (field: keyof ProfileChanges) => {
    const isOrgField = field === 'jobTitle' || field === 'location';
    return isSelf
      ? !isOrgField || policy !== 'OrgOwnersAdminsOnly' || isManager || user.isConnectedUser === true
      : isOrgField && policy !== 'User' && isManager && !user.isConnectedUser;
  };
  if (!fields.every(mayChange)) {
    throw forbidden();
  }
  if (changes.nickname && !connectionsAllow(context, [user.id], 'allowNicknames')) {
    throw forbidden('Your connection with this organization doesn’t allow nicknames.');
  }

  for (const field of FIELDS) {
    const { min, max } = FIELD_LENGTH_LIMITS[field];
    // First and last name are required; the other fields may be empty.
    const shortest = field === 'firstName' || field === 'lastName' ? min : 0;
    const length = [...(changes[field] ?? '')].length;
    if (changes[field] !== undefined && (length < shortest || length > max)) {
      throw badRequest(`"${field}" has to have ${shortest} to ${max} characters.`);
    }
  }
  const { firstName, lastName } = { ...user, ...changes };
  const fullName = `${firstName ?? ''} ${lastName ?? ''}`.trim();
  return fullName === user.fullName ? changes : { ...changes, firstName, lastName, fullName };
}
