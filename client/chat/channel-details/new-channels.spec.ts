/*
 * Checks where `placeFor` puts a new channel and which names `placeNameError` accepts. The places
 * are compared as "space section" texts, against two small spaces that each have a default
 * section.
 */
import { placeFor } from './channel-place';
import { placeNameError } from './place-name';
import { SectionView, ViewSpace } from '../screen-state/chat-section-utils';

describe('a new channel', () => {
  const section = (id: string, fields: Partial<SectionView> = {}) =>
    ({ id, name: id, ...fields }) as SectionView;
  // Puts a default section called "<id>-rest" before the named ones, so a fallback is easy to
  // recognise in the results.
  const space = (id: string, ...names: string[]) =>
    ({
      id,
      sections: [section(`${id}-rest`, { isDefault: true }), ...names.map((name) => section(name))],
    }) as unknown as ViewSpace;
  const spaces = [space('product', 'launch'), space('company')];
  const asked = { spaceId: 'product', sectionId: 'launch' };

  // With "company" chosen, neither the old section "launch" nor the asked one is used, so the
  // default "company-rest" takes over.
  it.each([
    ['where somebody asked for it', { spaceId: '', sectionId: '' }, asked, 'product launch'],
    [
      'in the first space while messages are open',
      { spaceId: '', sectionId: '' },
      {},
      'product product-rest',
    ],
    ['in another space', { spaceId: 'company', sectionId: 'launch' }, asked, 'company company-rest'],
    [
      'back in the first space',
      { spaceId: 'product', sectionId: 'company-rest' },
      asked,
      'product product-rest',
    ],
    [
      'where it was put by hand',
      { spaceId: 'product', sectionId: 'product-rest' },
      asked,
      'product product-rest',
    ],
  ])('stands %s', (_, chosen, start, expected) => {
    const { spaceId, sectionId } = placeFor(chosen, spaces, start);
    expect(`${spaceId} ${sectionId}`).toBe(expected);
  });

  it('has no place without a space', () => {
    expect(placeFor({ spaceId: 'gone', sectionId: 'x' }, [], asked)).toEqual({ spaceId: '', sectionId: '' });
  });

  // Lengths from 2 to 36 pass. Surrounding spaces don't count: " x " has three characters but only
  // one that matters.
  it.each([
    ['   ', 'blank'],
    ['a', 'tooShort'],
    ['ab', undefined],
    ['x'.repeat(36), undefined],
    ['x'.repeat(37), 'tooLong'],
    [' x ', 'tooShort'],
  ])('may be called %j: %s', (name, error) => {
    expect(placeNameError(name)).toBe(error);
  });
});
