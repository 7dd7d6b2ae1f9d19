import { beforeEach, expect, it, vi } from 'vitest';

import { startHost } from '../host/testing';

// The real module would look for Electron's program.
vi.mock('electron-updater', () => ({ autoUpdater: undefined }));

beforeEach(() => {
  vi.stubEnv('HALVIO_PACKAGED', '1');
});

async function startMedia() {
  const host = await startHost();
  const [window] = host.desk.windows;
  const page = window?.webContents;
  if (!window || !page) {
    throw new Error('The app has no window.');
  }
  const client = page.mainFrame;
  const foreign = { url: 'https://example.com/', parent: client };
  const capture = (frame = client) => host.session.media.allow(page, 'display-capture', frame);
  const send = vi.spyOn(page, 'send');
  /** Resolves when the person can choose. */
  const listed = async () => {
    await vi.waitFor(() => expect(send).toHaveBeenCalledWith('screenShareSources', expect.anything()));
    send.mockClear();
  };
  const choose = (id?: string) => host.tell('screenShareSourceSelected', id);
  return { ...host, capture, choose, client, foreign, listed, page, window };
}

it('opens camera and microphone for the client alone, also for checks without an address', async () => {
  const { client, foreign, page, session } = await startMedia();
  expect(await session.media.allow(page, 'media', client)).toBe(true);
  expect(await session.media.allow(page, 'media', foreign)).toBe(false);
  const check = (permission: string, url: string) => session.allows(page, permission, url);
  expect(
    ['media', 'speaker-selection', 'geolocation'].map((permission) => check(permission, client.url)),
  ).toEqual([true, true, false]);
  expect(check('media', foreign.url)).toBe(false);
});

it('shares what the person chooses, and nothing without a choice', async () => {
  const { capture, choose, foreign, listed } = await startMedia();
  for (const [id, isShared] of [
    ['screen:0:0', true],
    ['screen:9:0', false],
    [undefined, false],
  ] as const) {
    const answer = capture();
    await listed();
    choose(id);
    expect(await answer).toBe(isShared);
  }
  expect(await capture(foreign)).toBe(false);
});

it('never lets a page wait for a choice that nobody can make', async () => {
  const { capture, choose, listed, page, window } = await startMedia();
  const first = capture();
  await listed();
  const second = capture();
  expect(await first).toBe(false);
  await listed();
  choose('screen:0:0');
  expect(await second).toBe(true);

  const third = capture();
  await listed();
  page.emit('did-navigate', {}, page.getURL());
  expect(await third).toBe(false);

  const client = page.mainFrame;
  window.destroy();
  expect(await capture(client)).toBe(false);
});
