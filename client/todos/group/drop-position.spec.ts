import { positionInList, positionInOtherList } from './drop-position';

const todos = ['A', 'B', 'C', 'D'].map((id) => ({ id }));

it.each([
  [1, 1, undefined],
  [1, 0, { anchor: 'First' }],
  [0, 3, { anchor: 'Last' }],
  [0, 2, { after: 'C' }],
  [3, 1, { after: 'A' }],
])('places a to-do that is dragged from %i to %i of its list', (from, to, position) => {
  expect(positionInList(todos, from, to)).toEqual(position);
});

it.each([
  [todos, 0, { anchor: 'First' }],
  [[], 0, { anchor: 'First' }],
  [todos, 4, { anchor: 'Last' }],
  [todos, 3, { after: 'C' }],
])('places a to-do from another group', (list, to, position) => {
  expect(positionInOtherList(list, to)).toEqual(position);
});
