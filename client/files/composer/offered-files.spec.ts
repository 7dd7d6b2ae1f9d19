import { pickFiles } from './offered-files';

it.each([
  ['change', 1],
  ['cancel', 0],
])('keeps the field in the page until its dialog ends with a %s, as Safari needs it', (end, times) => {
  const onPicked = vi.fn();
  pickFiles(onPicked);
  const field = document.querySelector('input[type=file]');
  expect(field).not.toBeNull();

  field?.dispatchEvent(new Event(end));
  expect(field?.isConnected).toBe(false);
  expect(onPicked).toHaveBeenCalledTimes(times);
});
