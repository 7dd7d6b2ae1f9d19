import { namedFirst, searchWords } from './search-words';

it.each([
  ['le', 'Ben Kessler', 'Léa Fontaine'],
  ["o'b", "Theo'bald Lind", "Mara O'Brien"],
  ['abc', 'Rita Babcock', 'ＡＢＣ Bank'],
  // In some scripts vowels are marks of their own.
  ['कि', 'अकिल', 'राम किरण'],
])('a name of which a word begins with "%s" comes first', (query, other, meant) => {
  expect(namedFirst([other, meant], searchWords(query), (name) => [name])).toEqual([meant, other]);
});
