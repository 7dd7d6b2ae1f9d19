import { UPLOAD_SIZE_LIMIT } from '../records/attachment-utils';
import { pickFiles, sendableOf } from './offered-files';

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

it('tells in one text why some of the files stay behind', () => {
  const fileOf = (name: string, size: number) =>
    Object.defineProperty(new File([], name), 'size', { value: size });
  const small = fileOf('list.txt', 3);
  const film = fileOf('film.mp4', UPLOAD_SIZE_LIMIT + 1);
  expect(sendableOf({ files: [film, small], folders: ['Photos'] })).toEqual({
    files: [small],
    refusal:
      "film.mp4 can't be uploaded: files can have up to 200 MB. Photos can't be uploaded: only files may be uploaded.",
  });
  expect(sendableOf({ files: [small], folders: [] })).toEqual({ files: [small], refusal: '' });
});
