import { FIELD_LENGTH_LIMITS } from '@common/people/field-length-limits';
import { User } from '@common/protocol/people-records';

const NAMES = ['firstName', 'lastName', 'nickname', 'jobTitle', 'location'] as const;
type ProfileField = (typeof NAMES)[number];
export type Profile = Readonly<Record<ProfileField, string>>;

/** Why somebody can't change a field themselves. */
export interface Locks {
  readonly nickname: boolean;
  readonly profile: boolean;
}

export const PROFILE_FIELDS = [
  {
    key: 'firstName',
    label: 'First Name',
    placeholder: 'First name',
    autocomplete: 'given-name',
    isRequired: true,
  },
  {
    key: 'lastName',
    label: 'Last Name',
    placeholder: 'Last name',
    autocomplete: 'family-name',
    isRequired: true,
  },
  {
    key: 'nickname',
    label: 'Nickname',
    placeholder: 'e.g. Mike',
    autocomplete: 'nickname',
    description: 'An optional short name for others to use',
    lock: 'nickname',
    lockedDescription: 'Nicknames aren’t allowed for this connection',
  },
  {
    key: 'jobTitle',
    label: 'Title',
    placeholder: 'e.g. Administrator, M.D. F.A.C.S.',
    autocomplete: 'organization-title',
    description: 'Provide your job title or credentials',
    lock: 'profile',
    lockedDescription: 'Managed by your organization',
  },
  {
    key: 'location',
    label: 'Location',
    placeholder: 'e.g. New York, NY',
    autocomplete: 'address-level2',
    description: 'Your location (city, state, or office)',
    lock: 'profile',
    lockedDescription: 'Managed by your organization',
  },
] as const satisfies readonly {
  readonly key: ProfileField;
  readonly lock?: keyof Locks;
  readonly [text: string]: unknown;
}[];

export function profileOf(user: User | undefined): Profile {
  return Object.fromEntries(NAMES.map((name) => [name, user?.[name] ?? ''])) as Profile;
}

export function messagesFor({ key, label }: (typeof PROFILE_FIELDS)[number]): Record<string, string> {
  const { min, max } = FIELD_LENGTH_LIMITS[key];
  const name = label.charAt(0) + label.slice(1).toLowerCase();
  return {
    required: `${name} is required.`,
    tooShort: `${name} must be longer than ${min} characters.`,
    tooLong: `${name} must be shorter than ${max} characters.`,
  };
}
