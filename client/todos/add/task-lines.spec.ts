import { TaskLines } from './task-lines';

it('gives lines back that could not be saved, in the order in which they were written', () => {
  const lines = new TaskLines();
  const submit = (text: string) => {
    lines.write(0, text);
    return lines.take();
  };
  const [milk, bread] = [submit('Milk'), submit('Bread')];
  const typed = lines.all()[0];
  lines.write(0, 'Egg');

  lines.putBack(milk);
  lines.putBack(bread);
  expect(lines.texts()).toEqual(['Milk', 'Bread', 'Egg']);
  // The field that somebody types in stays the same one.
  expect(lines.all()[2]?.key).toBe(typed?.key);
});
