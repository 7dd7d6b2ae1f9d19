import { Browser, Page } from '@playwright/test';
import { readFileSync } from 'node:fs';

import { chatNamed } from '../support/conversation-page';
import { expect, test } from '../support/media-server';
import { joiningTimes } from './measures';

const SIZES = [4, 8, 12];
const PEOPLE = [
  ...['ann', 'ben', 'mara', 'lars', 'ines', 'tomasz'],
  ...['priya', 'jonah', 'lea', 'mateo', 'noor', 'wilhelmina'],
];
const MEASURED_MS = 10_000;

/** Everybody's cameras run on this one machine. */
test.use({
  launchOptions: async ({ launchOptions }, use) => {
    const isCamera = (argument: string) => argument.startsWith('--use-fake-device');
    const others = launchOptions.args?.filter((argument) => !isCamera(argument)) ?? [];
    await use({ ...launchOptions, args: [...others, '--use-fake-device-for-media-stream=fps=5'] });
  },
  viewport: { width: 1000, height: 600 },
});

type MeasuredWindow = typeof window & { connections: RTCPeerConnection[] };

const noteConnections = (page: Page) =>
  page.evaluate(() => {
    const connections: RTCPeerConnection[] = [];
    (window as MeasuredWindow).connections = connections;
    window.RTCPeerConnection = class extends RTCPeerConnection {
      constructor(configuration?: RTCConfiguration) {
        super(configuration);
        connections.push(this);
      }
    };
  });

/** Comes into the call by this button, with camera and microphone. */
async function enter(page: Page | undefined, button: { name: string; exact?: boolean }): Promise<void> {
  if (!page) {
    return;
  }
  await noteConnections(page);
  await page.getByRole('button', button).first().click();
  const call = page.getByRole('region', { name: 'Call' });
  await call.getByRole('button', { name: 'Toggle Camera' }).click();
  const microphone = call.getByRole('button', { name: 'Toggle Microphone' });
  // Whoever joins a big call begins muted.
  if ((await microphone.getAttribute('aria-pressed')) === 'false') {
    await microphone.click();
  }
}

/** What has gone over all connections of a page, and of how many people it has got pictures and sound. */
const traffic = (page: Page) =>
  page.evaluate(async () => {
    const total = { sent: 0, received: 0, audio: 0, video: 0 };
    for (const connection of (window as MeasuredWindow).connections) {
      (await connection.getStats()).forEach((entry) => {
        if (entry.type === 'transport') {
          total.sent += entry.bytesSent;
          total.received += entry.bytesReceived;
        } else if (
          entry.type === 'inbound-rtp' &&
          (entry.framesDecoded || (entry.kind === 'audio' && entry.packetsReceived))
        ) {
          total[entry.kind as 'audio' | 'video']++;
        }
      });
    }
    return total;
  });

/** Seconds of processor time since the start. */
async function timeOfBrowser(browser: Browser): Promise<number> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  await session.detach();
  return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0);
}

function timeOfProcess(id = 0): number {
  const [user = 0, system = 0] = readFileSync(`/proc/${id}/stat`, 'utf8')
    .split(' ')
    .slice(13, 15)
    .map(Number);
  return (user + system) / 100;
}

for (const hasMediaServer of [false, true]) {
  test.describe(hasMediaServer ? 'over the media server' : 'between the browsers', () => {
    test.use({ hasMediaServer });

    test('measures the time from joining three others until the first picture', async ({
      openAs,
      service,
    }) => {
      const { id } = chatNamed(service, 'random');
      const [last, host, ...guests] = await Promise.all(
        PEOPLE.slice(0, 4).map((name) => openAs(`${name}@northwind.example`, `/${id}`)),
      );
      await enter(host, { name: 'Call', exact: true });
      await Promise.all(guests.map((page) => enter(page, { name: 'Join Call' })));
      if (last) {
        const path = hasMediaServer ? 'media server' : 'browsers alone';
        console.table({ [`from "Join Call" to the first picture, ${path}`]: await joiningTimes(last, 5) });
      }
    });

    for (const size of SIZES) {
      test(`measures a call of ${size}`, async ({ browser, openAs, service, janus }) => {
        const { id } = chatNamed(service, 'random');
        const pages = await Promise.all(
          PEOPLE.slice(0, size).map((name) => openAs(`${name}@northwind.example`, `/${id}`)),
        );
        const [host, ...guests] = pages;
        await enter(host, { name: 'Call', exact: true });
        await Promise.all(guests.map((page) => enter(page, { name: 'Join Call' })));
        for (const page of pages) {
          await expect
            .poll(() => traffic(page), { timeout: 120_000 })
            .toMatchObject({ audio: size - 1, video: size - 1 });
        }

        const read = async () => ({
          traffic: await Promise.all(pages.map(traffic)),
          browser: await timeOfBrowser(browser),
          server: timeOfProcess(janus.processId),
          at: performance.now(),
        });
        const before = await read();
        await new Promise((resolve) => setTimeout(resolve, MEASURED_MS));
        const after = await read();
        const seconds = (after.at - before.at) / 1000;
        const rate = (way: 'sent' | 'received') => {
          const sum = (all: typeof before.traffic) => all.reduce((total, one) => total + one[way], 0);
          return `${Math.round(((sum(after.traffic) - sum(before.traffic)) * 8) / 1000 / seconds / size)} kbit/s`;
        };
        const share = (from: number, to: number) => `${Math.round((100 * (to - from)) / seconds)} %`;
        console.table({
          [`${size} people, ${hasMediaServer ? 'media server' : 'browsers alone'}`]: {
            'each sends': rate('sent'),
            'each receives': rate('received'),
            'processor of each': share(before.browser / size, after.browser / size),
            'of the server': hasMediaServer ? share(before.server, after.server) : '',
          },
        });
      });
    }
  });
}
