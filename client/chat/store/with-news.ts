/** A record as it was read, except for the fields that have changed since it was asked for. */
export function withNews<Entity extends object>(
  received: Entity,
  held: Entity | undefined,
  before: Entity | undefined,
): Entity {
  if (!held || !before || held === before) {
    return received;
  }
  const names = Object.keys(held) as (keyof Entity)[];
  const news = names.filter((name) => held[name] !== before[name]).map((name) => [name, held[name]]);
  return { ...received, ...Object.fromEntries(news) };
}
