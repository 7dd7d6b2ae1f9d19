import { OrgUser } from './org-user';

const NAMES = ['firstName', 'lastName', 'fullName', 'nickname', 'displayName'] as const;
/** The fields by which people are found: all their names, also the one they are shown by, and their address. */
export const PERSON_FIELDS = [...NAMES, 'email'] as const;

type Person = Partial<Pick<OrgUser, (typeof PERSON_FIELDS)[number]>>;

export const personNames = (person: Person = {}) => NAMES.map((field) => person[field]);
/** The texts in which a search for people looks. */
export const personTexts = (person: Person = {}) => [...personNames(person), person.email];
