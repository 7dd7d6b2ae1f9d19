import { signal } from '@angular/core';

import { AudienceEntry, audienceEntryKey, resolveAudienceEntries, withKnownEntries } from './audience-entry';
import { AudienceSource, audienceOptionsOf } from './audience-source-registry';

const entry = (kind: AudienceEntry['kind'], id: string, name = id): AudienceEntry => ({
  kind,
  id,
  name,
  description: '',
});

it('names every member of a stored audience, kind by kind, also those that nobody may see', () => {
  const entries = resolveAudienceEntries(
    { User: ['ann', 'ben'], Channel: ['news', 'old'], Space: ['home'] },
    [
      { kind: 'User', id: 'ben', name: 'Ben' },
      { kind: 'Channel', id: 'news', name: 'news', spaceName: 'Design' },
      { kind: 'Channel', id: 'old', name: 'old' },
      // An entry of another kind may have the same id.
      { kind: 'UserGroup', id: 'home', name: 'Home group' },
    ],
  );
  expect(entries.map(({ name, description, isHidden }) => [name, description, isHidden])).toEqual([
    ['No access', "Space you don't have access to", true],
    ['news', 'Channel · Design', undefined],
    ['old', 'Channel', undefined],
    ['No access', "Person you don't have access to", true],
    ['Ben', 'Person', undefined],
  ]);
});

it('keeps the order of a selection and shows what is known last', () => {
  const selection = [entry('User', 'b'), entry('Space', 'a'), entry('User', 'a')];
  const known = [entry('User', 'a', 'Ann K.'), entry('User', 'a', 'Ann')];
  expect(withKnownEntries(selection, known).map(({ name }) => name)).toEqual(['b', 'a', 'Ann']);
});

it('offers the kinds that are asked for in their own order, and nothing without a source', () => {
  const source: AudienceSource = {
    spaces: signal([entry('Space', 's')]),
    channels: signal([entry('Channel', 'c')]),
    userGroups: signal([entry('UserGroup', 'g')]),
    people: signal([entry('User', 'u')]),
    ensureLoaded: () => undefined,
  };
  expect(audienceOptionsOf(source, ['User', 'Space']).map(audienceEntryKey)).toEqual(['Space:s', 'User:u']);
  expect(audienceOptionsOf(source)).toHaveLength(4);
  expect(audienceOptionsOf(undefined)).toEqual([]);
});
