/*
 * Tests how long the facade reuses the object URL of the person's own picture, and what a refused
 * upload leaves behind. start() replaces createObjectURL with a counter, so that the first picture
 * is blob:1 and a later one would be blob:2. The tests answer the requests by hand, and wait with
 * pass() before they collect them.
 */
import { TestBed } from '@angular/core/testing';

import { startSignedIn } from '@client/orgs/testing/signed-in-page';

import { CallBackgroundsFacade } from './call-backgrounds.facade';

const OWN = '/user/calls/backgroundImage';

function start() {
  let urls = 0;
  URL.createObjectURL = () => `blob:${++urls}`;
  URL.revokeObjectURL = vi.fn();
  const page = startSignedIn();
  return { ...page, facade: TestBed.inject(CallBackgroundsFacade) };
}

it('fetches the own picture once, until there is another one', async () => {
  const { facade, requests, pass } = start();
  const answerImage = async () => {
    await pass();
    const images = requests(`${OWN}/image`);
    images.forEach((request) => request.flush(new Blob(['picture'])));
    return images.length;
  };
  // Both calls are made before any answer, so they have to share one request and end up with the
  // same URL.
  const both = Promise.all([facade.getUserBackgroundImageUrl(), facade.getUserBackgroundImageUrl()]);
  expect(await answerImage()).toBe(1);
  expect(await both).toEqual(['blob:1', 'blob:1']);

  const deletion = facade.deleteUserBackgroundImage();
  await pass();
  requests(OWN)[0]?.flush(null);
  await pass();
  // After the deletion the facade reads the own picture again. It takes this 404 for "no picture",
  // so the deletion still counts as a success.
  requests(OWN)[0]?.flush(null, { status: 404, statusText: 'Not Found' });
  expect(await deletion).toBe(true);
  expect(URL.revokeObjectURL).toHaveBeenCalledWith('blob:1');
  // The deletion has dropped the cached URL, so this call has to send a request of its own.
  void facade.getUserBackgroundImageUrl();
  expect(await answerImage()).toBe(1);
});

it('keeps the old picture when another one is refused, and says why', async () => {
  const { facade, requests, pass, feedback } = start();
  const upload = facade.uploadUserBackgroundImage('data:image/png;base64,AAAA', 'notes.png');
  await pass();
  requests(OWN)[0]?.flush({ imageData: ['No picture'] }, { status: 400, statusText: 'Bad Request' });
  expect(await upload).toBe(false);
  // A refused upload ends before the facade's refresh, so nothing more may be asked of this path.
  expect(requests(OWN)).toEqual([]);
  expect(feedback.errors.map(({ message }) => message)).toEqual(['Failed to upload background image']);
});
