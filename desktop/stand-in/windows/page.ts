/*
 * Runs in each page before the bridge script and replaces the runtime there: it passes messages on, and asks
 * the host before the page does something that the host can prevent.
 */
import { guardMedia } from '../media/guard-media';
import type { PageMessage, PageQuestion, SentMessage } from './protocol';

type Send = (message: PageMessage) => Promise<unknown>;
type Listener = (event: object, ...values: unknown[]) => void;

/** Connects a frame inside a page. It can ask for devices, and has no bridge. */
export function connectFrame(binding: string): void {
  const send = takeBinding(binding);
  guardMedia((permission) => send({ kind: 'media', permission }));
}

/** Returns what a bridge script gets from `require('electron')`. */
export function connect(binding: string, questionAddress: string): object {
  const send = takeBinding(binding);

  const id = crypto.randomUUID();
  void send({ kind: 'document', id });
  const ask = (question: PageQuestion): boolean => {
    const request = new XMLHttpRequest();
    request.open('POST', `${questionAddress}/${id}`, false);
    request.send(JSON.stringify(question));
    return request.responseText === 'yes';
  };
  guardWindows(ask);
  guardNavigation(ask);
  guardNotifications(ask);
  guardKeys(ask, send);
  guardMedia((permission) => send({ kind: 'media', permission }));
  tellRightClicks(send);

  const listeners = new Map<string, Listener[]>();
  void receive(send, ({ channel, values }) =>
    listeners.get(channel)?.forEach((listener) => listener({}, ...values)),
  );
  return {
    contextBridge: {
      exposeInMainWorld: (name: string, api: object) =>
        Object.defineProperty(globalThis, name, { value: Object.freeze(api), enumerable: true }),
    },
    // Values are cloned, so a function throws at once.
    ipcRenderer: {
      invoke: async (channel: string, ...values: unknown[]) =>
        send({ kind: 'invoke', channel, values: structuredClone(values) }),
      send: (channel: string, ...values: unknown[]) =>
        void send({ kind: 'send', channel, values: structuredClone(values) }),
      on: (channel: string, listener: Listener) =>
        listeners.set(channel, [...(listeners.get(channel) ?? []), listener]),
    },
  };
}

/** The page's own code doesn't find it any more. */
function takeBinding(name: string): Send {
  const page = globalThis as unknown as Record<string, unknown>;
  const send = page[name] as Send;
  Reflect.deleteProperty(page, name);
  return send;
}

/** Reports right clicks that the page hasn't handled itself. */
function tellRightClicks(send: Send): void {
  const listen = (event: MouseEvent) => {
    let isLeft = true;
    event.preventDefault();
    event.preventDefault = () => {
      isLeft = false;
    };
    const { clientX: x, clientY: y } = event;
    setTimeout(() => isLeft && void send({ kind: 'context-menu', x, y }));
  };
  addEventListener('contextmenu', listen, true);
}

async function receive(send: Send, deliver: (message: SentMessage) => void): Promise<void> {
  for (;;) {
    const messages = (await send({ kind: 'receive' })) as SentMessage[];
    messages.forEach(deliver);
  }
}

type Ask = (question: PageQuestion) => boolean;

function guardWindows(ask: Ask): void {
  const open = window.open.bind(window);
  window.open = (address = '', frameName = '', features = '') => {
    const url = new URL(address, document.baseURI).href;
    return ask({ kind: 'open', url, frameName, features }) ? open(url, frameName, features) : null;
  };
  const openLink = (event: MouseEvent) => {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
    const wantsWindow = link?.target === '_blank' || event.ctrlKey || event.metaKey || event.button === 1;
    if (link?.href && wantsWindow && !event.defaultPrevented && event.button < 2) {
      event.preventDefault();
      window.open(link.href, '_blank');
    }
  };
  addEventListener('click', openLink);
  addEventListener('auxclick', openLink);
}

function guardNavigation(ask: Ask): void {
  navigation.addEventListener('navigate', (event) => {
    const { destination, downloadRequest, cancelable } = event;
    const isLeaving = cancelable && !destination.sameDocument && downloadRequest === null;
    if (isLeaving && !ask({ kind: 'navigate', url: destination.url })) {
      event.preventDefault();
    }
  });
}

/** The host decides whether a page may show notifications. */
function guardNotifications(ask: Ask): void {
  const answer = () => (ask({ kind: 'permission', name: 'notifications' }) ? 'granted' : 'denied');
  Object.defineProperty(Notification, 'permission', { get: answer });
  Notification.requestPermission = async () => answer();
}

/** Lets the host see keys before the page does. Plain typing isn't delayed by that. */
function guardKeys(ask: Ask, send: Send): void {
  const listen = (event: KeyboardEvent) => {
    const { key, code, repeat, isComposing, shiftKey: shift, ctrlKey, altKey: alt, metaKey: meta } = event;
    const mayBeShortcut = ctrlKey || alt || meta || (shift && key.length > 1) || /^F\d/.test(key);
    if (!mayBeShortcut) {
      return;
    }
    const modifiers = { shift, control: ctrlKey, alt, meta };
    const input = { type: 'keyDown', key, code, isAutoRepeat: repeat, isComposing, ...modifiers } as const;
    if (ask({ kind: 'key', input })) {
      setTimeout(() => event.defaultPrevented || void send({ kind: 'unused-key', input }));
    } else {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  addEventListener('keydown', listen, true);
}
