import { inspect } from 'node:util';

const ADDRESS_PARAMETERS = /\b([a-z][a-z0-9+.-]*:\/\/[^\s?#"'<>]*)[?#][^\s"'<>]*/gi;

/** Removes queries and fragments from addresses before they are logged, because they can contain tokens. */
export function withoutSecrets(value: unknown): unknown {
  if (typeof value === 'string') {
    return value.replace(ADDRESS_PARAMETERS, '$1');
  }
  return typeof value === 'object' && value !== null ? withoutSecrets(inspect(value)) : value;
}
