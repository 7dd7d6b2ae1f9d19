import { EventEmitter } from 'node:events';

type Handler = (event: object, ...values: unknown[]) => unknown;

export const handlers = new Map<string, Handler>();
export const listeners = new EventEmitter();

export const ipcMain = {
  on: (channel: string, listener: Handler) => listeners.on(channel, listener),
  handle: (channel: string, handler: Handler) => {
    if (handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    handlers.set(channel, handler);
  },
};
