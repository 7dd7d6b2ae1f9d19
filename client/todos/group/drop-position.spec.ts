import { positionBelow } from './drop-position';

it.each([
  ['on top', [], ['A', 'B', 'C'], { anchor: 'First' }],
  ['in the middle', ['A'], ['A', 'B', 'C'], { after: 'A' }],
  ['at the end', ['A', 'B', 'C'], ['A', 'B', 'C'], { anchor: 'Last' }],
  ['into an empty group', [], [], { anchor: 'First' }],
  ['below one that has gone meanwhile', ['A', 'B'], ['A', 'C'], { after: 'A' }],
  ['at an end that has grown meanwhile', ['A', 'B'], ['A', 'B', 'C'], { after: 'B' }],
])('places a to-do that is dropped %s', (_where, above, others, position) => {
  expect(
    positionBelow(
      above,
      others.map((id) => ({ id })),
    ),
  ).toEqual(position);
});
