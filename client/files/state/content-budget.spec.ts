import { ContentBudget } from './content-budget';

it('gives up what was used least lately, and never what a screen shows', () => {
  const released: string[] = [];
  const budget = new ContentBudget((fileId) => released.push(fileId), 10);
  budget.add('a', 4);
  const closeB = budget.hold('b');
  budget.add('b', 4);
  budget.add('c', 4);
  expect(released).toEqual(['a']);
  budget.add('d', 4);
  expect(released).toEqual(['a', 'c']);
  closeB();
  budget.add('e', 4);
  expect(released).toEqual(['a', 'c', 'd']);
  budget.add('huge', 50);
  expect(released).toEqual(['a', 'c', 'd', 'b', 'e']);
});
