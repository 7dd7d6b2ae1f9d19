import { UnsavedTexts } from './unsaved-texts';

it('lets a text go once it has been created after all, though not for an older one like it', () => {
  const texts = new UnsavedTexts();
  const old = { key: 'old', text: 'Map' };
  texts.keepNew('todo', { text: 'Map', after: 1, besides: ['old'] });
  texts.dropCreated('todo', [old, { key: 'new', text: 'Tent' }]);
  expect(texts.newIn('todo')).toHaveLength(1);
  texts.dropCreated('todo', [old, { key: 'new', text: 'Map' }]);
  expect(texts.newIn('todo')).toEqual([]);
});
