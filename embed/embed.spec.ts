// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { EmbedApi } from './embed-api';
import type { HalvioEmbed } from './halvio-embed';

const CLIENT = 'https://chat.example';

let error: ReturnType<typeof vi.spyOn>;
let warn: ReturnType<typeof vi.spyOn>;
const events: unknown[] = [];
const hear = (event: Event) => events.push([event.type, (event as CustomEvent).detail]);
const NAMES = ['ready', 'error', 'unreadCountChange', 'channelSelected', 'minimize', 'authRequired'];

beforeEach(() => {
  error = vi.spyOn(console, 'error').mockReturnValue();
  warn = vi.spyOn(console, 'warn').mockReturnValue();
  NAMES.forEach((name) => document.addEventListener(`halvio:${name}`, hear));
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.resetModules();
  NAMES.forEach((name) => document.removeEventListener(`halvio:${name}`, hear));
  events.length = 0;
  window.HalvioEmbed = undefined;
  localStorage.clear();
  document.body.replaceChildren();
});

/** Runs the script as a page does that loads it from this address. */
async function load(query = ''): Promise<EmbedApi> {
  const element = document.createElement('script');
  element.setAttribute('src', `${CLIENT}/assets/sdk/embed.js${query}`);
  vi.spyOn(document, 'currentScript', 'get').mockReturnValue(element);
  vi.resetModules();
  await import('./embed');
  return window.HalvioEmbed as EmbedApi;
}

const frameOf = ({ iframe }: HalvioEmbed) => iframe?.contentWindow as Window;

/** What the embed sends to its frame from now on. */
function sentTo(embed: HalvioEmbed): unknown[] {
  const sent: unknown[] = [];
  vi.spyOn(frameOf(embed), 'postMessage').mockImplementation((message: unknown, target?: unknown) => {
    expect(target).toBe(CLIENT);
    sent.push(message);
  });
  return sent;
}

function say(embed: HalvioEmbed, data: object, origin = CLIENT, source = frameOf(embed)): void {
  window.dispatchEvent(new MessageEvent('message', { data, origin, source }));
}

function started(api: EmbedApi): HalvioEmbed {
  if (!api.instance) {
    throw new Error('Nothing was started');
  }
  return api.instance;
}

it.each([
  ['', '/embed/full#theme=sunshine&embedMode=launcher'],
  ['?channelId=a/b', '/embed/full#theme=sunshine&embedMode=launcher'],
  ['?mode=inline&target=body&theme=moonshine', '/embed/channels#theme=moonshine&embedMode=inline'],
  [
    '?mode=inline&target=body&channelId=../login',
    '/embed/channel/..%2Flogin#theme=sunshine&embedMode=inline',
  ],
])('with the options "%s" frames %s', async (query, address) => {
  expect(started(await load(query)).iframe?.src).toBe(CLIENT + address);
});

it('puts the launcher into a corner of the window, and gives its panel a size', async () => {
  const { container, iframe } = started(await load('?top=0&left=3em&zIndex=5&height=80vh'));
  expect(container?.parentElement?.id).toBe('halvio-embed-root');
  expect(container?.style).toMatchObject({
    position: 'fixed',
    zIndex: '5',
    top: '0px',
    left: '3em',
    bottom: '20px',
    right: '20px',
  });
  expect(iframe?.parentElement?.style).toMatchObject({ width: '400px', height: '80vh', display: 'none' });
});

it.each([
  ['?theme=dark', 'config_error', 'Invalid theme "dark". Use "sunshine" or "moonshine"'],
  ['?mode=inline&target=.none', 'no_target', 'Could not find or create target element'],
  ['?target=:::', 'init_error', expect.any(String)],
])('starts nothing with "%s" and says why', async (query, code, message) => {
  const onError = vi.fn();
  window.HalvioEmbed = { config: { onError } };
  expect((await load(query)).instance).toBeUndefined();
  expect(events).toEqual([['halvio:error', [code, message]]]);
  expect(error).toHaveBeenCalled();
  expect(onError).not.toHaveBeenCalled();
});

it('starts nothing by itself when the site wants to', async () => {
  const api = await load('?autoInit=false');
  expect([api.instance, api.getUnreadCount()]).toEqual([undefined, { total: 0, mentions: 0 }]);
  const onReady = vi.fn();
  const own = api.create({ target: document.body, mode: 'inline', onReady });
  say(own, { type: 'halvio:ready' });
  expect([onReady.mock.calls.length, events]).toEqual([1, []]);
});

it('gives the frame all that it keeps for it, each time the frame loads', async () => {
  localStorage.setItem('halvio-embed:halvio-ui-stytch_token', 'of the last visit');
  localStorage.setItem('own', 'of the site');
  const embed = started(await load('?channelId=7'));
  const sent = sentTo(embed);
  embed.show();
  say(embed, { type: 'halvio:storage-set', key: 'early', value: 'dropped' });
  expect(sent).toEqual([]);

  say(embed, { type: 'halvio:ready', version: '1.0.0' });
  const initialize = { type: 'halvio:initialize', theme: 'sunshine', channelId: '7', embedMode: 'launcher' };
  const storage = { 'halvio-ui-stytch_token': 'of the last visit', 'halvio-ui-theme': 'sunshine' };
  expect(sent).toEqual([{ ...initialize, storage }]);

  say(embed, { type: 'halvio:storage-set', key: 'halvio-ui-stytch_token', value: 'renewed' });
  say(embed, { type: 'halvio:storage-remove', key: 'halvio-ui-theme' });
  say(embed, { type: 'halvio:ready', version: '1.0.0' });
  expect(sent[1]).toEqual({ ...initialize, storage: { 'halvio-ui-stytch_token': 'renewed' } });
  expect(localStorage.getItem('own')).toBe('of the site');
});

it('listens to its own frame only, since other embeds on the page have the same origin', async () => {
  const api = await load();
  const [embed, other] = [started(api), api.create({ target: document.body, mode: 'launcher' })];
  const counts = { type: 'halvio:unread-counts-changed', total: 3 };
  say(embed, counts, 'https://evil.example');
  say(embed, counts, CLIENT, frameOf(other));
  expect([embed.getUnreadCount(), other.getUnreadCount().total]).toEqual([{ total: 0, mentions: 0 }, 3]);
});

it.each([
  [{ total: 150 }, 'block', '99+', 'rgb(107, 114, 128)'],
  [{ total: 7, mentions: 3 }, 'block', '3', 'rgb(239, 68, 68)'],
  [{ total: 0, mentions: 0 }, 'none', '0', 'rgb(107, 114, 128)'],
])('counts %o on its badge', async (counts, display, text, background) => {
  const embed = started(await load());
  say(embed, { type: 'halvio:unread-counts-changed', ...counts });
  const badge = embed.launcherButton?.querySelector('span');
  expect(badge?.textContent).toBe(text);
  expect(badge?.style).toMatchObject({ display, background });
});

it("tells the site's callback, then its listeners, and goes on when one of them throws", async () => {
  const heard: unknown[] = [];
  window.HalvioEmbed = {
    config: {
      onReady: () => {
        throw new Error('of the site');
      },
      onMinimize: () => heard.push('callback'),
    },
  };
  const api = await load();
  const embed = started(api);
  const sent = sentTo(embed);
  say(embed, { type: 'halvio:ready' });
  expect(sent).toHaveLength(1);

  const listener = () => heard.push('listener', embed.isVisible);
  api.on('minimize', listener);
  api.show();
  say(embed, { type: 'halvio:request-minimize' });
  api.off('minimize', listener);
  say(embed, { type: 'halvio:request-minimize' });
  expect(heard).toEqual(['callback', 'listener', false, 'callback']);
  say(embed, { type: 'halvio:channel-selected', channelId: '7', channelName: 'News', spaceId: 'x' });
  say(embed, { type: 'halvio:auth-required', reason: 'invalid' });
  expect(events.slice(-2)).toEqual([
    ['halvio:channelSelected', ['7', 'News']],
    ['halvio:authRequired', 'invalid'],
  ]);
});

it('keeps the first object of a page that loads the script twice', async () => {
  const first = await load();
  const former = first.instance;
  expect(await load()).toBe(first);
  expect(first.instance).not.toBe(former);
  first.destroy();
  expect(former?.iframe?.isConnected).toBe(true);
});

it('works without storage', async () => {
  vi.spyOn(window, 'localStorage', 'get').mockImplementation(() => {
    throw new DOMException('refused');
  });
  const embed = started(await load());
  const sent = sentTo(embed);
  say(embed, { type: 'halvio:ready' });
  expect(sent).toEqual([expect.objectContaining({ storage: {} })]);
  expect(warn).toHaveBeenCalled();
});
