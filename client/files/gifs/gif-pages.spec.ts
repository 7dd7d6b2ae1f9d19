import { GiphyGif } from './gif';
import { GifPages } from './gif-pages';

const gif = (id: string) => ({ id, images: { downsized_small: { mp4: `${id}.mp4` } } }) as GiphyGif;
const page = (...ids: string[]) => Promise.resolve({ data: ids.map(gif), pagination: { total_count: 2 } });
const shown = (pages: GifPages) => pages.state().gifs.map(({ id }) => id);

it('asks again for the page that failed, also when all pages of the former list are there', async () => {
  const pages = new GifPages();
  await pages.start((offset) => (offset === 0 ? page('cat') : page('dog')));
  await pages.more();
  expect(pages.state().hasMore).toBe(false);

  const read = vi.fn().mockRejectedValueOnce(new Error('offline')).mockReturnValue(page('fox'));
  await pages.refresh(read);
  expect(pages.state().hasFailed).toBe(true);
  expect(shown(pages)).toEqual(['cat', 'dog']);
  await pages.more();
  expect(read.mock.calls).toEqual([[0], [0]]);
  expect(shown(pages)).toEqual(['fox']);
});
