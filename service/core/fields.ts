import { FIELD_LENGTH_LIMITS, LONGEST_NAME } from '@common/people/field-length-limits';

import { badRequest } from './http-error';

type Check<T> = (value: unknown) => value is T;
type Shape = Record<string, Check<unknown>>;

/** The values of the requested fields in a body. */
export type FieldsOf<S extends Shape> = {
  readonly [Name in keyof S]?: S[Name] extends Check<infer T> ? T : never;
};

/**
 * Reads the named fields of a JSON body and ignores all others. Clients send `null` for "none", so it counts
 * as missing unless the check accepts it. Answers 400 if a value fails its check.
 */
export function readFields<S extends Shape>(body: unknown, shape: S): FieldsOf<S> {
  if (typeof body !== 'object' || body === null || Array.isArray(body)) {
    throw badRequest('The body must be an object.');
  }
  const values = body as Record<string, unknown>;
  const entries = Object.entries(shape).flatMap(([name, check]) => {
    const value = values[name];
    if (check(value)) {
      return [[name, value]];
    }
    if (value === undefined || value === null) {
      return [];
    }
    throw badRequest(`"${name}" holds something unexpected.`);
  });
  return Object.fromEntries(entries) as FieldsOf<S>;
}

/** Like `readFields`, but answers 400 if the client has left one out. */
export function readAllFields<S extends Shape>(body: unknown, shape: S): Required<FieldsOf<S>> {
  const fields = readFields(body, shape);
  Object.keys(shape).forEach((name) => required(fields[name], name));
  return fields as Required<FieldsOf<S>>;
}

/** For pictures, messages, and whatever else has a limit of its own or goes to nobody. */
export const isLongText = (value: unknown): value is string => typeof value === 'string';

/** What somebody writes into most fields is sent to everybody, again and again. */
const LONGEST_TEXT = 10_000;
export const isText = (value: unknown): value is string => isLongText(value) && value.length <= LONGEST_TEXT;
export const isEmail = (value: unknown): value is string =>
  isText(value) && value.length <= FIELD_LENGTH_LIMITS.email.max && /^[^\s@]+@[^\s@]+$/.test(value.trim());
export const isFlag = (value: unknown): value is boolean => typeof value === 'boolean';
export const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0;
export const isIdList = (value: unknown): value is readonly string[] =>
  Array.isArray(value) && value.every(isText);
export const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** A text that is neither blank nor too long for a name. */
export const isName = (value: unknown): value is string =>
  isText(value) && value.trim() !== '' && value.length <= LONGEST_NAME;

export function isTimezone(value: unknown): value is string {
  try {
    return isText(value) && Boolean(new Intl.DateTimeFormat('en', { timeZone: value }));
  } catch {
    return false;
  }
}

export const isOneOf =
  <const T extends string>(...texts: readonly T[]) =>
  (value: unknown): value is T =>
    texts.includes(value as T);

/** Also allows null, with which a merge patch empties a field. */
export const orNull =
  <T>(check: Check<T>) =>
  (value: unknown): value is T | null =>
    value === null || check(value);

/** One field of a JSON body that the client must not leave out. */
export function requiredField<T>(body: unknown, name: string, check: Check<T>): T {
  return required(readFields(body, { [name]: check })[name], name);
}

/** Enough for the names of 2,500 people. Everybody else loads what somebody sets for a space or chat. */
const LONGEST_PATCH = 100_000;

/** The changes that a merge patch asks for: null empties a field. */
export function readPatch<S extends Shape>(body: unknown, shape: S) {
  const fields = readFields(body, shape);
  if (JSON.stringify(fields).length > LONGEST_PATCH) {
    throw badRequest('This is too much for a space or chat.');
  }
  const changes = Object.entries(fields).map(([name, value]) => [name, value ?? undefined]);
  return Object.fromEntries(changes) as { readonly [Name in keyof S]?: NonNullable<FieldsOf<S>[Name]> };
}

/** The value, or 400 when the client left it out. */
export function required<T>(value: T | null | undefined, name: string): T {
  if (value === undefined || value === null) {
    throw badRequest(`"${name}" is missing.`);
  }
  return value;
}
