/**
 * A record as it was read, except for the fields that have changed since it was asked for. Without a record from
 * `before`, all that is held has come since.
 */
export function withNews<Entity extends object>(
  received: Entity,
  held: Entity | undefined,
  before: Entity | undefined,
): Entity {
  if (!held || held === before) {
    return received;
  }
  const names = Object.keys(held) as (keyof Entity)[];
  const news = names.filter((name) => held[name] !== before?.[name]).map((name) => [name, held[name]]);
  return { ...received, ...Object.fromEntries(news) };
}
