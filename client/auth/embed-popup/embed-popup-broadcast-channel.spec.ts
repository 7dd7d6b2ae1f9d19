/*
 * Runs both ends of the line between embed and pop-up in one test, with fakes for the two windows
 * and for BroadcastChannel. openPopup() connects two instances of the service, each with its own
 * window, and records what the embed takes and whether the pop-up gets an answer. The tests then
 * cut one of the two ways, or send messages that must not arrive.
 */
import { EnvironmentInjector, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { WindowToken } from '@client/core/environment/window-token';
import { LoggerService } from '@client/core/logging/logger.service';

import { EmbedPopupBroadcastChannel, EmbedPopupMessageType } from './embed-popup-broadcast-channel';

const ORIGIN = 'https://chat.example';
const COMPLETED = { type: EmbedPopupMessageType.AuthCompleted, sessionToken: 'token', refreshToken: '' };

/**
 * The channels made so far in a test. It stands in for the browser, which connects channels of the
 * same name.
 */
const channels: FakeChannel[] = [];
/** Whether the browser lets the two windows share broadcast channels. */
let isShared = true;

class FakeChannel extends EventTarget {
  readonly close = vi.fn();

  constructor(readonly name: string) {
    super();
    channels.push(this);
  }

  /**
   * Like a real channel it doesn't hear its own messages. With isShared off nobody hears them, and
   * only the way through the windows is left.
   */
  postMessage(data: unknown): void {
    channels
      .filter((other) => isShared && other !== this && other.name === this.name)
      .forEach((other) => other.dispatchEvent(new MessageEvent('message', { data })));
  }
}

class FakeWindow extends EventTarget {
  readonly location = { origin: ORIGIN };
  other: FakeWindow | undefined;

  postMessage(data: unknown, target: string): void {
    if (target === ORIGIN) {
      this.receive(data);
    }
  }

  /**
   * By default the message seems to come from the other window at the same origin, as the service
   * demands. A test passes another origin or source to break just one of these conditions.
   */
  receive(data: unknown, origin = ORIGIN, source: unknown = this.other): void {
    this.dispatchEvent(Object.assign(new Event('message'), { data, origin, source }));
  }
}

/** The line at one of the two windows. */
const lineIn = (window: FakeWindow) =>
  createEnvironmentInjector(
    [
      EmbedPopupBroadcastChannel,
      { provide: WindowToken, useValue: window },
      { provide: LoggerService, useValue: { warn: vi.fn() } },
    ],
    TestBed.inject(EnvironmentInjector),
  ).get(EmbedPopupBroadcastChannel);

/**
 * The embed calls init() twice, as it knows the window of the pop-up only later. The id is the
 * same, so the second call keeps the channel and just adds the peer.
 */
function openPopup() {
  const windows = { embed: new FakeWindow(), popup: new FakeWindow() };
  windows.embed.other = windows.popup;
  windows.popup.other = windows.embed;
  const embed = lineIn(windows.embed);
  const popup = lineIn(windows.popup);
  embed.init('7');
  embed.init('7', windows.popup as unknown as Window);
  popup.init('7', windows.embed as unknown as Window);
  const taken: string[] = [];
  embed.authCompleted$.subscribe(({ sessionToken }) => taken.push(sessionToken));
  const answered = vi.fn();
  popup.authReceived$.subscribe(answered);
  return { ...windows, line: { embed, popup }, taken, answered };
}

beforeEach(() => {
  channels.length = 0;
  vi.stubGlobal('BroadcastChannel', FakeChannel);
});
afterEach(() => vi.unstubAllGlobals());

it.each([true, false])('brings the sign-in to the embed once, with shared channels: %s', (shared) => {
  isShared = shared;
  const { line, taken, answered } = openPopup();
  line.popup.postMessage(COMPLETED);
  // Each message arrives twice if channels are shared, and the copy with the same token is
  // dropped. A new token has to get through.
  line.popup.postMessage({ ...COMPLETED, sessionToken: 'of a second try' });
  expect(taken).toEqual(['token', 'of a second try']);
  expect(answered).toHaveBeenCalled();
});

it('also works for a pop-up that has lost its opener', () => {
  isShared = true;
  const { line, taken, answered } = openPopup();
  // Takes the peer from both ends and keeps the channel. With one way left there is exactly one
  // answer.
  line.popup.init('7', null);
  line.embed.init('7', null);
  line.popup.postMessage(COMPLETED);
  expect([taken, answered.mock.calls.length]).toEqual([['token'], 1]);
});

it('takes no session from other windows, sites or pop-ups', () => {
  const { embed, popup, line, taken } = openPopup();
  embed.receive(COMPLETED, 'https://evil.example');
  embed.receive(COMPLETED, ORIGIN, new FakeWindow());
  // A pop-up with another id speaks on a channel of another name, which the embed doesn't hear.
  line.popup.init('8', null);
  line.popup.postMessage(COMPLETED);
  line.embed.destroy();
  // Source and origin are right this time; only destroy() keeps the message out.
  popup.other?.receive(COMPLETED);
  expect(taken).toEqual([]);
});
