import { inspect } from 'node:util';

const ADDRESS_PARAMETERS = /\b([a-z][a-z0-9+.-]*:\/\/[^\s?#"'<>]*)[?#][^\s"'<>]*/gi;

/** Queries and fragments of addresses carry sign-ins: whatever is logged goes without them. */
export function withoutSecrets(value: unknown): unknown {
  if (typeof value === 'string') {
    return value.replace(ADDRESS_PARAMETERS, '$1');
  }
  return typeof value === 'object' && value !== null ? withoutSecrets(inspect(value)) : value;
}
