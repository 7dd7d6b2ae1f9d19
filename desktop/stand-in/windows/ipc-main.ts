import { EventEmitter } from 'node:events';

type Handler = (event: object, ...values: unknown[]) => unknown;

/** The host's side of messages from pages. */
export class IpcMain extends EventEmitter {
  private readonly handlers = new Map<string, Handler>();

  handle(channel: string, handler: Handler): void {
    if (this.handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    this.handlers.set(channel, handler);
  }

  /** The answer to a page. Values that can't be cloned don't arrive. */
  async answer(channel: string, event: object, values: readonly unknown[]): Promise<unknown> {
    const handler = this.handlers.get(channel);
    if (!handler) {
      throw new Error(`No handler registered for '${channel}'`);
    }
    return structuredClone(await handler(event, ...values));
  }
}
