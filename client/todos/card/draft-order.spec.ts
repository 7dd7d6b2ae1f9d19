import { nextDraftDisplayOrder } from './draft-order';

const STEP = 2 ** 20;
const tasks = [1, 2, 3].map((place) => ({ displayOrder: place * STEP }));

it.each([
  ['between two others', 1, [1.5, 1.75, 1.875]],
  ['at the end', 3, [4, 5, 6]],
])('puts tasks that are written in a row %s one after the other', (_, first, places) => {
  let last = first * STEP;
  const orders = places.map(() => (last = nextDraftDisplayOrder(tasks, last)));
  expect(orders).toEqual(places.map((place) => place * STEP));
});
