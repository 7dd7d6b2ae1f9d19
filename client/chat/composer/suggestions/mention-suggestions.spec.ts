import { person } from '@client/orgs/testing/signed-in-page';

import { searchBroadcasts, searchPeople, withGroupSuggestions } from './mention-suggestions';
import { exactFirst } from './suggestion-order';

const named = (firstName: string, lastName: string, more = {}) => ({
  ...person(`${firstName} ${lastName}`, {
    firstName,
    lastName,
    fullName: `${firstName} ${lastName}`,
    ...more,
  }),
  displayName: `${firstName} ${lastName}`,
  isOwner: false,
  isAdmin: false,
});

describe('suggestions after "@"', () => {
  const people = [
    named('lee', 'Ann', { email: 'x@fjord.example' }),
    named('Ben', 'Sato', { nickname: 'Annie', email: 'ben@northwind.example' }),
    named('Ann', 'Lee'),
  ];

  it.each([
    ['ann lee', ['Ann Lee', 'lee Ann']],
    [' lee  ANN', ['Ann Lee', 'lee Ann']],
    ['nie', ['Ben Sato']],
    ['fjord', ['lee Ann']],
    // Ben's address holds these letters, too, but it isn't his name.
    ['le', ['Ann Lee', 'lee Ann', 'Ben Sato']],
    ['', ['Ann Lee', 'Ben Sato', 'lee Ann']],
    ['ann x y', []],
  ])('"%s" finds %j', (query, labels) => {
    expect(searchPeople(people, query, () => ({})).map(({ label }) => label)).toEqual(labels);
  });

  it.each([
    [8, 5, 3],
    [1, 7, 1],
    [0, 20, 0],
  ])('leave %i groups room beside people', (groupCount, shownPeople, shownGroups) => {
    const items = (count: number, label: string) =>
      Array.from({ length: count }, (_, index) => ({ id: `${label}${index}`, label }));
    const broadcasts = searchBroadcasts('h');
    expect(broadcasts.map(({ id }) => id)).toEqual(['here', 'channel']);
    const all = withGroupSuggestions(items(20, 'person'), broadcasts, items(groupCount, 'group'));
    expect(all.filter(({ label }) => label === 'person')).toHaveLength(shownPeople);
    if (groupCount) {
      expect(all.slice(0, 10).filter(({ label }) => label === 'group')).toHaveLength(shownGroups);
    }
  });

  it('lead with the name that is typed whole', () => {
    const found = ['Theresa Wu', 'here', 'Heredia'].map((label) => ({ label }));
    expect(exactFirst(found, 'Here').map(({ label }) => label)).toEqual(['here', 'Theresa Wu', 'Heredia']);
  });
});
