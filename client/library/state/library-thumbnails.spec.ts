/*
 * Checks, with a controlled clock and faked object URLs, that thumbnails load after a pause, once
 * per version, and that late answers and resets leave no stale picture.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { startSignedIn } from '@client/orgs/testing/signed-in-page';

import { LibraryThumbnails } from './library-thumbnails';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('shows the picture of the newest version, whichever comes last, and lets go of all others', async () => {
  const { requests, pass, bus } = startSignedIn();
  let made = 0;
  vi.spyOn(URL, 'createObjectURL').mockImplementation(() => `blob:${++made}`);
  const revoked = vi.spyOn(URL, 'revokeObjectURL').mockReturnValue();
  const thumbnails = TestBed.inject(LibraryThumbnails);
  const file = signal({ id: 'logo', version: 1, hasThumbnail: true });
  const src = thumbnails.srcFor(file);
  const show = (fields: Partial<ReturnType<typeof file>> = {}) => thumbnails.show({ ...file(), ...fields });
  // Two separate objects for the same version are queued, yet the first load records the version,
  // so the second is skipped.
  show();
  show();
  // Scrolls past.
  show({ id: 'other' })();
  expect(requests('/thumb')).toEqual([]);
  await pass(100);
  const [old, ...others] = requests('/thumb');
  expect([old?.request.url, others]).toEqual([expect.stringContaining('/logo/'), []]);

  file.update((known) => ({ ...known, version: 2 }));
  show();
  await pass(100);
  requests('/logo/thumb')[0]?.flush(new Blob());
  await pass();
  // The answer for version 1 arrives after that for version 2. It is dropped before an object URL
  // is made, hence 'blob:1' belongs to version 2 and nothing was revoked.
  old?.flush(new Blob());
  await pass();
  expect([src(), revoked.mock.calls]).toEqual(['blob:1', []]);
  bus.publish('ResetData');
  expect([src(), revoked.mock.calls]).toEqual([undefined, [['blob:1']]]);
});
