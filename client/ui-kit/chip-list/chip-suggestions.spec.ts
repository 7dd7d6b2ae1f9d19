import { findSuggestions, toCandidates } from './chip-suggestions';

const PEOPLE = [
  { id: '1', name: 'Mara Okafor', email: 'mara@northwind.example', displayName: 'mara' },
  { id: '2', name: 'Ben Saïto', email: 'ben@northwind.example', displayName: 'Ben' },
  { id: '3', name: 'Lars Winther', email: 'lars@fjord.example', displayName: 'Lars' },
];
type Person = (typeof PEOPLE)[number];

describe('suggestions of a chip list', () => {
  const toMatch = ({ id, name, email }: Person) => ({
    id,
    value: name,
    secondaryValue: email,
    avatarColor: 3,
  });
  const find = (search: string, properties: string[] = [], chosen: string[] = []) =>
    findSuggestions(
      toCandidates(PEOPLE, toMatch, properties, 'displayName'),
      chosen.map((id) => ({ id })),
      search,
    ).map(({ id }) => id);

  it.each([
    ['north SA', [], [], ['2']],
    // Everybody's address holds these letters, but only one name begins with them.
    ['wi', [], [], ['3', '2', '1']],
    ['saito be', [], [], ['2']],
    ['', [], [], ['2', '3', '1']],
    ['', [], ['3'], ['2', '1']],
    ['fjord', ['name'], [], []],
    // Only texts that people can read are searched, not names of fields or colours.
    ['avatar', [], [], []],
    ['3', [], [], []],
  ])('for "%s" in %j without %j', (search, properties, chosen, expected) => {
    expect(find(search, properties, chosen)).toEqual(expected);
  });
});
