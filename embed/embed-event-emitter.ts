import { callHandler } from './handlers';

export interface EmbedEvents {
  readonly ready: [];
  readonly error: [code: string, message: string];
  readonly unreadCountChange: [total: number, mentions: number];
  readonly channelSelected: [channelId: string, channelName: string];
  readonly minimize: [];
  readonly authRequired: [reason: string];
}
export type EmbedEventName = keyof EmbedEvents;
export type EmbedListener<Name extends EmbedEventName> = (...args: EmbedEvents[Name]) => void;

/** Tells a site what happens in its embed: its listeners, and everybody who listens to the document. */
export class EmbedEventEmitter {
  private readonly listeners = new Map<string, Set<EmbedListener<never>>>();

  on<Name extends EmbedEventName>(name: Name, listener: EmbedListener<Name>): void {
    this.listeners.set(name, (this.listeners.get(name) ?? new Set()).add(listener));
  }

  off<Name extends EmbedEventName>(name: Name, listener: EmbedListener<Name>): void {
    this.listeners.get(name)?.delete(listener);
  }

  /** Forgets the listeners of one event, or all of them. */
  clear(name?: EmbedEventName): void {
    if (name) {
      this.listeners.delete(name);
    } else {
      this.listeners.clear();
    }
  }

  emit<Name extends EmbedEventName>(name: Name, ...args: EmbedEvents[Name]): void {
    for (const listener of this.listeners.get(name) ?? []) {
      callHandler(name, listener as EmbedListener<Name>, args);
    }
    const detail = args.length === 1 ? args[0] : args;
    document.dispatchEvent(new CustomEvent(`halvio:${name}`, { detail }));
  }
}
