/** What a store keeps of one collection. It is replaced as a whole at every change. */
export interface CollectionState<Entity extends object> {
  readonly isLoading: boolean;
  readonly entities: readonly Entity[];
  readonly entityMap: ReadonlyMap<string, Entity>;
  /** The field that holds an entity's id. */
  readonly idKey: string;
  readonly hasError: boolean;
  readonly error?: string;
  readonly isPaged: boolean;
  /** Highest page received; pages start at 1. */
  readonly pagesRetrieved: number;
  readonly pendingPages: readonly number[];
  readonly allPagesLoaded: boolean;
}

export type CollectionOverrides<Entity extends object> = Partial<
  Omit<CollectionState<Entity>, 'entityMap' | 'idKey'>
> & { readonly idKey?: keyof Entity & string };

export function newCollection<Entity extends object>(
  overrides: CollectionOverrides<Entity> = {},
): CollectionState<Entity> {
  const collection: CollectionState<Entity> = {
    isLoading: false,
    entities: [],
    entityMap: new Map(),
    idKey: 'id',
    hasError: false,
    error: undefined,
    isPaged: false,
    pagesRetrieved: 0,
    pendingPages: [],
    allPagesLoaded: false,
    ...overrides,
  };
  return overrides.entities ? withEntities(collection, overrides.entities) : collection;
}

export function idOf<Entity extends object>(entity: Entity, idKey: string): string {
  return (entity as Record<string, string>)[idKey] as string;
}

/** The collection with exactly these entities; of equal ids the first one stays. */
export function withEntities<Entity extends object>(
  collection: CollectionState<Entity>,
  list: readonly Entity[],
): CollectionState<Entity> {
  const entityMap = new Map<string, Entity>();
  for (const entity of list) {
    const id = idOf(entity, collection.idKey);
    if (!entityMap.has(id)) {
      entityMap.set(id, entity);
    }
  }
  const entities = entityMap.size === list.length ? list : [...entityMap.values()];
  return { ...collection, entities, entityMap };
}

/** Adds entities. Known ones move to the end with their new values. */
export function withMerged<Entity extends object>(
  collection: CollectionState<Entity>,
  incoming: readonly Entity[],
): CollectionState<Entity> {
  const { entities, idKey } = collection;
  const ids = new Set(incoming.map((entity) => idOf(entity, idKey)));
  return withEntities(collection, [
    ...entities.filter((entity) => !ids.has(idOf(entity, idKey))),
    ...incoming,
  ]);
}

/** Replaces one entity and keeps its position. Gives the same record when nothing changes. */
export function withReplaced<Entity extends object>(
  collection: CollectionState<Entity>,
  id: string,
  change: (entity: Entity) => Entity,
): CollectionState<Entity> {
  const stored = collection.entityMap.get(id);
  const changed = stored && change(stored);
  if (!changed || changed === stored) {
    return collection;
  }
  return {
    ...collection,
    entities: collection.entities.with(collection.entities.indexOf(stored), changed),
    entityMap: new Map(collection.entityMap).set(id, changed),
  };
}

/** The collection without these ids; the same record when it has none of them. */
export function withoutIds<Entity extends object>(
  collection: CollectionState<Entity>,
  ids: readonly string[],
): CollectionState<Entity> {
  if (!ids.some((id) => collection.entityMap.has(id))) {
    return collection;
  }
  const removed = new Set(ids);
  return withEntities(
    collection,
    collection.entities.filter((entity) => !removed.has(idOf(entity, collection.idKey))),
  );
}

/** Replaces every entity by the result of `change`. Gives the same record when none of them changes. */
export function withEach<Entity extends object>(
  collection: CollectionState<Entity>,
  change: (entity: Entity) => Entity,
): CollectionState<Entity> {
  const entities = collection.entities.map(change);
  return entities.every((entity, index) => entity === collection.entities[index])
    ? collection
    : withEntities(collection, entities);
}
