/** The record with these fields; the same one when it has them already. */
export function withFields<Entity extends object>(entity: Entity, fields: Partial<Entity>): Entity {
  const names = Object.keys(fields) as (keyof Entity)[];
  return names.every((name) => entity[name] === fields[name]) ? entity : { ...entity, ...fields };
}
