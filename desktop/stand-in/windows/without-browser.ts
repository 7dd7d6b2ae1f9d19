import { EventEmitter } from 'node:events';

import type { Chromium } from './chromium';

/** A page without content. It asks to stay while it has work left. */
class EmptyPage extends EventEmitter {
  private address = 'about:blank';
  private closed = false;

  constructor(private readonly hasWorkLeft: () => boolean) {
    super();
  }

  url = () => this.address;
  title = async () => '';
  isClosed = () => this.closed;
  evaluate = async () => undefined;
  bringToFront = async () => undefined;
  context = () => ({ newCDPSession: async () => ({ send: async () => ({ bounds: {} }) }) });

  async goto(address: string): Promise<void> {
    this.address = address;
    this.emit('load');
  }

  async close(): Promise<void> {
    const close = async () => {
      this.closed = true;
      this.emit('close');
    };
    if (this.hasWorkLeft()) {
      this.emit('dialog', { type: () => 'beforeunload', accept: close, dismiss: async () => undefined });
    } else {
      await close();
    }
  }
}

/** Replaces the browser in tests of the host alone. Pages exist at once. */
export function withoutBrowser(hasWorkLeft = () => false): Chromium {
  const browser = {
    arguments: [],
    isHeadless: true,
    start: async () => undefined,
    stop: async () => undefined,
    workArea: async () => ({ x: 0, y: 0, width: 1920, height: 1080 }),
    newPage: async () => new EmptyPage(hasWorkLeft),
    adopt: () => undefined,
  };
  return browser as unknown as Chromium;
}
