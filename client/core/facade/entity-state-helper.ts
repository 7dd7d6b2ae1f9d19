/*
 * Changes one collection in a store's state, either at once or when a request answers. Synchronous
 * operations pass a function from the old collection to the new one to `change`, which reads the
 * slot and patches it in one step. Asynchronous ones mostly go through `run`, which clears the old
 * error, lets `send` wait for the answer and show toasts, and then applies the result to the
 * collection as it is by then. Before that, a check taken at the start of the request tells
 * whether the answer still belongs to the store; two weak maps, keyed by the state object, hold
 * what these checks need.
 */
import { untracked } from '@angular/core';
import { WritableStateSource, getState, patchState } from '@ngrx/signals';

import { Port } from '../features/port';
import {
  CollectionOverrides,
  CollectionState,
  idOf,
  newCollection,
  withEntities,
  withMerged,
  withoutIds,
} from './collection-state';
import { Generation, StillBelongs } from './generation';

/** A store's state with a collection in the slot `Key`. */
export type CollectionSource<Key extends string, Entity extends object> = WritableStateSource<
  Record<Key, CollectionState<Entity>>
>;

/** Shows toasts about the end of a request. */
export interface RequestToasts {
  /**
   * `error` is the raw rejection, passed along with the text so that the toast can draw on it.
   */
  showError(message: string, error?: unknown): void;
  showSuccess(message: string): void;
}

export interface RequestOptions {
  /** Texts of toasts; without one there is no toast. */
  readonly errorMessage?: string;
  readonly successMessage?: string;
}

export interface LoadOptions<Entity extends object> extends RequestOptions {
  /** Changes the whole resulting list before it is stored. */
  readonly transform?: (entities: readonly Entity[]) => readonly Entity[];
}

export interface UpdateOptions extends RequestOptions {
  /** "merge", the default, changes only the given fields of the stored entity. */
  readonly updateMethod?: 'merge' | 'replace';
}

export type GetEntityApi<Entity extends object> = (id: string) => Promise<Entity>;

const generations = new WeakMap<object, Generation>();
/**
 * For each state object, the mark of the latest replacement requested per collection key. Being
 * weak, the map doesn't keep a discarded store alive.
 */
const newestReplacements = new WeakMap<object, Map<string, symbol>>();

/**
 * After this call, answers that arrive after a reset of the store are no longer written into its collections.
 */
export function registerGeneration(state: object, generation: Generation): void {
  // The key is the object itself, so operations have to be given this same `state`; for another
  // one `belongsTo` finds no generation and lets every answer in.
  generations.set(state, generation);
}

/**
 * The functions of `collection-state.ts` as operations on a store's collection. No store calls them: stores read through
 * a `Loader` and change things through `Commands`, which do more. Those that take a request record its failure in the
 * collection, show its toast and pass the failure on.
 */
export class EntityStateHelper {
  /**
   * Shared by all stores. Methods reach it through `this`, so they have to be called on the class
   * and not as detached functions.
   */
  private static readonly toasts = new Port<RequestToasts>();

  static registerNotificationService(toasts: RequestToasts): void {
    this.toasts.register(toasts);
  }

  static createInitialState<Entity extends object>(
    overrides?: CollectionOverrides<Entity>,
  ): CollectionState<Entity> {
    return newCollection(overrides);
  }

  static createPagedInitialState<Entity extends object>(
    overrides?: CollectionOverrides<Entity>,
  ): CollectionState<Entity> {
    // The overrides come last, so a caller's own `isPaged` wins.
    return newCollection({ isPaged: true, ...overrides });
  }

  static setEntitiesSync<Key extends string, Entity extends object>(
    list: readonly Entity[],
    state: CollectionSource<Key, Entity>,
    key: Key,
    replace = false,
  ): void {
    // `settled` is spread last: a list set by hand also ends the loading state and clears an
    // earlier error.
    change(state, key, (collection) => ({
      ...(replace ? withEntities(collection, list) : withMerged(collection, list)),
      ...settled,
    }));
  }

  static setEntitySync<Key extends string, Entity extends object>(
    entity: Entity,
    state: CollectionSource<Key, Entity>,
    key: Key,
  ): void {
    this.setEntitiesSync([entity], state, key);
  }

  static deleteEntitiesSync<Key extends string, Entity extends object>(
    ids: readonly string[],
    state: CollectionSource<Key, Entity>,
    key: Key,
  ): void {
    // Unlike setting entities, this leaves the loading and error fields to `withoutIds` and adds
    // no reset of its own.
    change(state, key, (collection) => withoutIds(collection, ids));
  }

  static deleteEntitySync<Key extends string, Entity extends object>(
    id: string,
    state: CollectionSource<Key, Entity>,
    key: Key,
  ): void {
    this.deleteEntitiesSync([id], state, key);
  }

  static clearEntities<Key extends string, Entity extends object>(
    state: CollectionSource<Key, Entity>,
    key: Key,
  ): void {
    change(state, key, (collection) => withEntities(collection, []));
  }

  static async setEntities<Key extends string, Entity extends object>(
    list: readonly Entity[],
    state: CollectionSource<Key, Entity>,
    key: Key,
    replace = false,
  ): Promise<void> {
    // The list is already here, but wrapping it in a promise sends it down the same path as a real
    // answer. It is therefore stored after this call has returned its promise, not during it;
    // `setEntitiesSync` stores at once.
    const answered = Promise.resolve(list);
    await (replace ? this.replaceEntities(answered, state, key) : this.loadEntities(answered, state, key));
  }

  static async setEntity<Key extends string, Entity extends object>(
    entity: Entity,
    state: CollectionSource<Key, Entity>,
    key: Key,
  ): Promise<void> {
    await this.loadEntity(Promise.resolve(entity), state, key);
  }

  static async deleteEntity<Key extends string, Entity extends object>(
    id: string,
    state: CollectionSource<Key, Entity>,
    key: Key,
  ): Promise<void> {
    await this.removeEntities(Promise.resolve(), [id], state, key);
  }

  static async deleteEntities<Key extends string, Entity extends object>(
    ids: readonly string[],
    state: CollectionSource<Key, Entity>,
    key: Key,
  ): Promise<void> {
    await this.removeEntities(Promise.resolve(), ids, state, key);
  }

  /** Merges the answer into the collection. */
  static async loadEntities<Key extends string, Entity extends object>(
    request: Promise<readonly Entity[]>,
    state: CollectionSource<Key, Entity>,
    key: Key,
    options: LoadOptions<Entity> = {},
  ): Promise<void> {
    // `held` is the collection at the time of the answer, so entities that were added during the
    // request are merged with and not lost. `transform` then sees the whole merged list, not just
    // the answer.
    const apply = (held: CollectionState<Entity>, list: readonly Entity[]) =>
      transformed(withMerged(held, list), options);
    await this.run(request, state, key, options, apply, true);
  }

  /** Replaces the collection by the answer, unless a newer replacement has been requested since. */
  static async replaceEntities<Key extends string, Entity extends object>(
    request: Promise<readonly Entity[]>,
    state: CollectionSource<Key, Entity>,
    key: Key,
    options: LoadOptions<Entity> = {},
  ): Promise<void> {
    const apply = (held: CollectionState<Entity>, list: readonly Entity[]) =>
      transformed(withEntities(held, list), options);
    // The mark is taken while the arguments are evaluated, before anything is awaited. The order
    // of the calls thus decides which replacement is the newest, whatever the order of the
    // answers.
    await this.run(request, state, key, options, apply, true, belongsToNewestReplacement(state, key));
  }

  static async loadEntity<Key extends string, Entity extends object>(
    request: Promise<Entity>,
    state: CollectionSource<Key, Entity>,
    key: Key,
    options: RequestOptions = {},
  ): Promise<void> {
    await this.run(request, state, key, options, (collection, entity) => withMerged(collection, [entity]));
  }

  /** Stores the entity with the new id that the request resolves to. Without an id nothing is stored. */
  static async addEntity<Key extends string, Entity extends object>(
    request: Promise<string | undefined>,
    entity: Entity,
    state: CollectionSource<Key, Entity>,
    key: Key,
    options: RequestOptions = {},
  ): Promise<string | undefined> {
    // The id is written after the spread, so it overrides a placeholder: `{ id: '', name: 'N' }`
    // with the answer '42' is stored as `{ id: '42', name: 'N' }`.
    return this.run(request, state, key, options, (collection, id) =>
      id ? withMerged(collection, [{ ...entity, [collection.idKey]: id }]) : collection,
    );
  }

  static async addAndRetrieveEntity<Key extends string, Entity extends object>(
    request: Promise<string | undefined>,
    getEntityApi: GetEntityApi<Entity>,
    state: CollectionSource<Key, Entity>,
    key: Key,
    options: RequestOptions = {},
  ): Promise<string | undefined> {
    // No `apply` is given, so this step stores no entity; the one read back below is what enters
    // the collection. A failure here does reject, since then nothing is known to have been
    // created.
    const id = await this.run(request, state, key, options);
    if (id) {
      // If the new entity can't be read back, it still exists: reporting a failure would make people create
      // it again.
      await this.loadEntity(getEntityApi(id), state, key).catch(() => undefined);
    }
    return id;
  }

  static async updateEntity<Key extends string, Entity extends object>(
    request: Promise<unknown>,
    entity: Partial<Entity>,
    state: CollectionSource<Key, Entity>,
    key: Key,
    options: UpdateOptions = {},
  ): Promise<void> {
    await this.run(request, state, key, options, (collection) => {
      // Looked up when the answer arrives, so a merge builds on changes made to the entity in the
      // meantime.
      const stored = collection.entityMap.get(idOf(entity, collection.idKey));
      // With `{ id: 'a', name: 'A' }` stored, `{ id: 'a', done: true }` merges into all three
      // fields, whereas 'replace' drops the name. If nothing is stored under the id, the given
      // fields alone become the entity.
      const updated = options.updateMethod === 'replace' ? { ...entity } : { ...stored, ...entity };
      return withMerged(collection, [updated as Entity]);
    });
  }

  static async updateAndRetrieveEntity<Key extends string, Entity extends object>(
    request: Promise<unknown>,
    getEntityApi: GetEntityApi<Entity>,
    entity: Partial<Entity>,
    state: CollectionSource<Key, Entity>,
    key: Key,
    options: RequestOptions = {},
  ): Promise<void> {
    await this.run(request, state, key, options);
    // Read only after the update has been confirmed, as an earlier read could return the old
    // values. Unlike in `addAndRetrieveEntity`, a failed read is passed on to the caller.
    await this.loadEntity(getEntityApi(idOf(entity, read(state, key).idKey)), state, key, options);
  }

  static async removeEntity<Key extends string, Entity extends object>(
    request: Promise<unknown>,
    id: string,
    state: CollectionSource<Key, Entity>,
    key: Key,
    options: RequestOptions = {},
  ): Promise<void> {
    await this.removeEntities(request, [id], state, key, options);
  }

  static async removeEntities<Key extends string, Entity extends object>(
    request: Promise<unknown>,
    ids: readonly string[],
    state: CollectionSource<Key, Entity>,
    key: Key,
    options: RequestOptions = {},
  ): Promise<void> {
    await this.run(request, state, key, options, (collection) => withoutIds(collection, ids));
  }

  static setLoadingState<Key extends string, Entity extends object>(
    state: CollectionSource<Key, Entity>,
    key: Key,
    isLoading: boolean,
  ): void {
    change(state, key, (collection) => ({ ...collection, isLoading }));
  }

  static resetErrorState<Key extends string, Entity extends object>(
    state: CollectionSource<Key, Entity>,
    key: Key,
    isLoading: boolean,
  ): void {
    // `isLoading` has to follow `settled`, which would otherwise set it to false.
    change(state, key, (collection) => ({ ...collection, ...settled, isLoading }));
  }

  static setPendingPages<Key extends string, Entity extends object>(
    pendingPages: readonly number[],
    state: CollectionSource<Key, Entity>,
    key: Key,
  ): void {
    change(state, key, (collection) => ({ ...collection, pendingPages }));
  }

  static setPagesRetrieved<Key extends string, Entity extends object>(
    pagesRetrieved: number,
    state: CollectionSource<Key, Entity>,
    key: Key,
  ): void {
    change(state, key, (collection) => ({ ...collection, pagesRetrieved }));
  }

  static setAllPagesLoaded<Key extends string, Entity extends object>(
    allPagesLoaded: boolean,
    state: CollectionSource<Key, Entity>,
    key: Key,
  ): void {
    change(state, key, (collection) => ({ ...collection, allPagesLoaded }));
  }

  /** Runs a request that changes only the error fields of the collection. */
  static async makeApiRequest<Key extends string, Entity extends object, Result>(
    request: Promise<Result>,
    state: CollectionSource<Key, Entity>,
    key: Key,
    errorMessage?: string,
    successMessage?: string,
  ): Promise<Result> {
    // Bypasses `run`, so an error recorded earlier isn't cleared when the request starts, and a
    // success leaves the collection as it is.
    return this.send(request, state, key, { errorMessage, successMessage }, belongsTo(state));
  }

  /**
   * The common path of the operations that take a request. `belongs` is evaluated as the call
   * begins, so it stands for the store's generation at that time and not at the time of the
   * answer. Callers without `apply` get the identity function, which leaves the entities alone.
   */
  private static async run<Key extends string, Entity extends object, Result>(
    request: Promise<Result>,
    state: CollectionSource<Key, Entity>,
    key: Key,
    options: RequestOptions,
    apply: (collection: CollectionState<Entity>, result: Result) => CollectionState<Entity> = (same) => same,
    isLoading = false,
    belongs = belongsTo(state),
  ): Promise<Result> {
    this.resetErrorState(state, key, isLoading);
    const result = await this.send(request, state, key, options, belongs);
    // Asked again after the wait: an answer that no longer belongs is still returned to the
    // caller, but the collection doesn't see it.
    if (belongs()) {
      change(state, key, (collection) => ({ ...apply(collection, result), isLoading: false }));
    }
    return result;
  }

  /**
   * A failure changes only the loading and error fields, since the entities may have changed during the
   * request.
   */
  private static async send<Key extends string, Entity extends object, Result>(
    request: Promise<Result>,
    state: CollectionSource<Key, Entity>,
    key: Key,
    { errorMessage, successMessage }: RequestOptions,
    belongs: StillBelongs,
  ): Promise<Result> {
    try {
      const result = await request;
      if (successMessage && belongs()) {
        this.toasts.now?.showSuccess(successMessage);
      }
      return result;
    } catch (failure) {
      // A failure that is out of date is neither recorded nor shown. Recording it would put an old
      // error on a collection that has since been reset or is being replaced anew.
      if (belongs()) {
        // Anything can be thrown, even undefined, hence the optional access. An `Error('503')`
        // gives '503', and a rejection with the plain string 'timeout' gives 'timeout'.
        const error = (failure as Partial<Error> | undefined)?.message ?? String(failure);
        change(state, key, (collection) => ({ ...collection, isLoading: false, hasError: true, error }));
        if (errorMessage) {
          this.toasts.now?.showError(errorMessage, failure);
        }
      }
      // Rethrown in either case, so that callers can tell failure from success and `run` doesn't
      // go on to apply a result.
      throw failure;
    }
  }
}

/**
 * `error` is listed explicitly because spreading an object without it would leave the old text in
 * place.
 */
const settled = { isLoading: false, hasError: false, error: undefined };

function read<Key extends string, Entity extends object>(
  state: CollectionSource<Key, Entity>,
  key: Key,
): CollectionState<Entity> {
  // Untracked, so that an effect which calls an operation here doesn't come to depend on the
  // collection and run again because of its own change.
  return untracked(() => getState(state)[key]);
}

function change<Key extends string, Entity extends object>(
  state: CollectionSource<Key, Entity>,
  key: Key,
  next: (collection: CollectionState<Entity>) => CollectionState<Entity>,
): void {
  // Nothing is awaited between reading and patching, so no other change can slip in between. The
  // patch names one slot, and the rest of the state stays. The cast is needed because a computed
  // key loses its literal type.
  const changed = { [key]: next(read(state, key)) } as Partial<Record<Key, CollectionState<Entity>>>;
  patchState<Record<Key, CollectionState<Entity>>>(state, changed);
}

/**
 * Goes through `withEntities` again after a transform, so that the rest of the collection is
 * derived from the transformed list.
 */
const transformed = <Entity extends object>(
  collection: CollectionState<Entity>,
  { transform }: LoadOptions<Entity>,
) => (transform ? withEntities(collection, transform(collection.entities)) : collection);

function belongsTo(state: object): StillBelongs {
  // `ofCommand` is called now and its result kept, which ties the check to the present generation.
  // A state without a registered generation accepts every answer.
  return generations.get(state)?.ofCommand() ?? (() => true);
}

function belongsToNewestReplacement(state: object, key: string): StillBelongs {
  const belongs = belongsTo(state);
  const newest = newestReplacements.get(state) ?? new Map<string, symbol>();
  newestReplacements.set(state, newest);
  const request = Symbol(key);
  newest.set(key, request);
  // A later call overwrites the mark, which shuts out the earlier request for good, even if the
  // later one fails. Symbols are unique, so two requests for the same key can't be confused. Other
  // keys have their own marks, and merges through `loadEntities` set none.
  return () => newest.get(key) === request && belongs();
}
