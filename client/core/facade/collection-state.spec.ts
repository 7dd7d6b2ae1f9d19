import { newCollection, withEntities, withMerged, withoutIds } from './collection-state';

describe('a collection', () => {
  const a = { id: 'a', name: 'A' };
  const b = { id: 'b', name: 'B' };
  const newB = { id: 'b', name: 'B2' };
  const c = { id: 'c', name: 'C' };
  const otherC = { id: 'c', name: 'C2' };

  it('merges with the new ones last, replaces, and keeps the first of equal ids', () => {
    const merged = withMerged(newCollection({ entities: [b, a] }), [newB, c, otherC]);
    expect(merged.entities).toEqual([a, newB, c]);
    expect([...merged.entityMap.values()]).toEqual([a, newB, c]);
    expect(withEntities(merged, [c, otherC]).entities).toEqual([c]);
  });

  it('goes by its own id field, and stays the same record when there is nothing to remove', () => {
    const hits = newCollection({ idKey: 'hitId', entities: [{ hitId: '1' }, { hitId: '2' }] });
    expect(withoutIds(hits, ['1']).entities).toEqual([{ hitId: '2' }]);
    expect(withoutIds(hits, ['x', 'y'])).toBe(hits);
  });
});
