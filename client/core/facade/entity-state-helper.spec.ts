/*
 * Runs the helper against a real signal state with one collection and mocked toasts. The
 * synchronous operations are checked by the resulting list and map, the asynchronous ones by what
 * they store, show and pass on. Hand-made promises allow a change during a request and answers
 * that arrive in the wrong order.
 */
import { signalState } from '@ngrx/signals';

import { EntityStateHelper as Helper } from './entity-state-helper';

interface Item {
  readonly id: string;
  readonly name?: string;
  readonly done?: boolean;
}

function storeOf(...items: Item[]) {
  return signalState({ items: Helper.createInitialState<Item>({ entities: items }), other: 1 });
}

describe('EntityStateHelper', () => {
  const a: Item = { id: 'a', name: 'A' };
  const b: Item = { id: 'b', name: 'B' };
  const newB: Item = { id: 'b', name: 'B2' };
  const c: Item = { id: 'c', name: 'C' };
  const otherC: Item = { id: 'c', name: 'C2' };
  const toasts = { showError: vi.fn(), showSuccess: vi.fn() };

  beforeEach(() => {
    vi.clearAllMocks();
    Helper.registerNotificationService(toasts);
  });

  it('merges with the new ones last, replaces, and keeps the first of equal ids', () => {
    const state = storeOf(b, a);
    Helper.setEntitiesSync([newB, c, otherC], state, 'items');
    // The stored 'b' gives up its place and its new version goes to the end, so [b, a] becomes [a,
    // newB, c]. `otherC` is dropped because `c` came earlier in the same list.
    expect(state.items.entities()).toEqual([a, newB, c]);
    expect([...state.items.entityMap().entries()]).toEqual([
      ['a', a],
      ['b', newB],
      ['c', c],
    ]);
    Helper.setEntitiesSync([c, otherC], state, 'items', true);
    expect(state.items.entities()).toEqual([c]);
  });

  it('keys a collection by its own id field', () => {
    const state = signalState({
      hits: Helper.createInitialState<{ hitId: string }>({ idKey: 'hitId' }),
    });
    Helper.setEntitiesSync([{ hitId: '1' }, { hitId: '2' }], state, 'hits');
    Helper.deleteEntitySync('1', state, 'hits');
    expect(state.hits.entities()).toEqual([{ hitId: '2' }]);
  });

  it('notifies nobody when there is nothing to delete', () => {
    const state = storeOf(a);
    const before = state.items();
    Helper.deleteEntitiesSync(['x', 'y'], state, 'items');
    // Compares by reference: the very same object has to come back, as an equal copy would still
    // count as a change to signals that depend on it.
    expect(state.items()).toBe(before);
  });

  it('creates, updates and removes as the service confirms', async () => {
    const state = storeOf(a, b);
    const done = Promise.resolve();
    await expect(
      Helper.addEntity(Promise.resolve('42'), { id: '', name: 'N' }, state, 'items'),
    ).resolves.toBe('42');
    await Helper.updateEntity(done, { id: 'a', done: true }, state, 'items', { successMessage: 'Saved' });
    await Helper.updateEntity(done, { id: 'b' }, state, 'items', { updateMethod: 'replace' });
    await Helper.removeEntity(done, '42', state, 'items');
    // Each merge moves its entity to the end: [a, b, 42] becomes [b, 42, a], then [42, a, b], and
    // without '42' [a, b] is left. 'a' keeps its name through the merge, while 'b' loses its own
    // through 'replace'.
    expect(state.items.entities()).toEqual([{ id: 'a', name: 'A', done: true }, { id: 'b' }]);
    expect(toasts.showSuccess.mock.calls).toEqual([['Saved']]);

    await Helper.addAndRetrieveEntity(
      done.then(() => 'c'),
      () => Promise.resolve(c),
      state,
      'items',
    );
    expect(state.items.entityMap().get('c')).toBe(c);

    // The creation succeeds and only the reading back fails, so the id still comes through and
    // 'Not created' isn't shown.
    const unread = Helper.addAndRetrieveEntity(
      done.then(() => 'd'),
      () => Promise.reject(new Error('503')),
      state,
      'items',
      { errorMessage: 'Not created' },
    );
    await expect(unread).resolves.toBe('d');
    expect(toasts.showError).not.toHaveBeenCalled();
  });

  it('records a failure without undoing what changed while the request was waiting', async () => {
    const state = storeOf(a);
    const request = Promise.withResolvers<Item[]>();
    const loading = Helper.loadEntities(request.promise, state, 'items', { errorMessage: 'No items' });
    expect(state.items.isLoading()).toBe(true);
    // Arrives while the request is open, so a failure that restored an earlier copy of the
    // collection would lose `b`.
    Helper.setEntitySync(b, state, 'items');
    const failure = new Error('503');
    request.reject(failure);

    await expect(loading).rejects.toBe(failure);
    expect(state.items()).toMatchObject({
      entities: [a, b],
      isLoading: false,
      hasError: true,
      error: '503',
    });
    expect(toasts.showError).toHaveBeenCalledExactlyOnceWith('No items', failure);
  });

  it('shows the newest of two replacements, whichever answers first', async () => {
    const state = storeOf();
    const older = Promise.withResolvers<Item[]>();
    const newer = Promise.withResolvers<Item[]>();
    // Both are started in this order before either answers, which makes the second one the newest
    // replacement.
    const both = [older, newer].map(({ promise }) => Helper.replaceEntities(promise, state, 'items'));
    newer.resolve([b]);
    await both[1];
    // The late answer still resolves for its caller, but `[a]` isn't written over `[b]`.
    older.resolve([a]);
    await both[0];
    expect(state.items()).toMatchObject({ entities: [b], isLoading: false });
  });
});
