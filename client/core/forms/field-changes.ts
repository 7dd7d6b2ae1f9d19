import { isSameValue } from '../utils/is-same-list';

/** Texts that differ only in blanks at their ends count as equal, because names are stored without them. */
const isSameField = (one: unknown, other: unknown): boolean =>
  typeof one === 'string' && typeof other === 'string'
    ? one.trim() === other.trim()
    : isSameValue(one, other);

const namesOf = <Fields extends object>(fields: Fields) => Object.keys(fields) as (keyof Fields)[];

export function pick<Fields extends object>(
  fields: Fields,
  names: readonly (keyof Fields)[],
): Partial<Fields> {
  return Object.fromEntries(names.map((name) => [name, fields[name]])) as Partial<Fields>;
}

/** The values of `fields` that differ from those in `others`. */
export function differences<Fields extends object>(fields: Fields, others: Fields): Partial<Fields> {
  return pick(
    fields,
    namesOf(fields).filter((name) => !isSameField(fields[name], others[name])),
  );
}

export function isSame<Fields extends object>(one: Fields, other: Fields): boolean {
  return (
    namesOf(one).length === namesOf(other).length &&
    namesOf(one).every((name) => name in other && isSameField(one[name], other[name]))
  );
}

/** The values of a form after its record has changed from `before` to `now`. Fields that were edited in the form stay. */
export function followed<Fields extends object>(values: Fields, before: Fields, now: Fields): Fields {
  const kept = namesOf(values).filter(
    (name) => isSameField(values[name], now[name]) || !isSameField(values[name], before[name]),
  );
  return { ...now, ...pick(values, kept) };
}

/**
 * The newest record, with what somebody has made of it since they saw it. In a list only what they have added or removed
 * counts, since others may have changed the same list.
 */
export function withEdits<Fields extends object>(edited: Fields, seen: Fields, newest: Fields): Fields {
  const listIn = (fields: Fields, name: string): readonly unknown[] =>
    (fields as Record<string, readonly unknown[] | undefined>)[name] ?? [];
  const edits = Object.entries(differences(edited, seen)).map(([name, value]) => [
    name,
    Array.isArray(value) ? editedList(value, listIn(seen, name), listIn(newest, name)) : value,
  ]);
  return { ...newest, ...Object.fromEntries(edits) };
}

const editedList = (edited: readonly unknown[], seen: readonly unknown[], newest: readonly unknown[]) => [
  ...newest.filter((item) => edited.includes(item) || !seen.includes(item)),
  ...edited.filter((item) => !seen.includes(item) && !newest.includes(item)),
];
