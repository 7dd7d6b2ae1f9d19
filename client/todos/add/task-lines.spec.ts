import { TaskLines } from './task-lines';

it('gives lines back that could not be saved, in the order in which they were written', () => {
  const lines = new TaskLines();
  const submit = (text: string) => {
    lines.write(lines.all()[0]?.key ?? 0, text);
    return lines.take();
  };
  const [milk, bread] = [submit('Milk'), submit('Bread')];
  const typed = lines.all()[0]?.key ?? 0;

  lines.putBack(milk);
  lines.putBack(bread);
  // The person has typed this before the page shows what has come back.
  lines.write(typed, 'Egg');
  expect(lines.texts()).toEqual(['Milk', 'Bread', 'Egg']);
});

it('makes a line of each one in a pasted list', () => {
  const lines = new TaskLines(['Milk', 'Egg']);
  expect(lines.write(lines.all()[0]?.key ?? 0, 'Milk\r\nBread\n\nButter\n')).toBe(2);
  expect(lines.texts()).toEqual(['Milk', 'Bread', 'Butter', 'Egg']);
});
