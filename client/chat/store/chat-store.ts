import { Signal, WritableSignal, signal } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { withReplaced } from '@client/core/facade/collection-state';
import { Generation } from '@client/core/facade/generation';
import { ChatMessage, InternalChat } from '@client/core/records/chat-records';

import { ChannelState, initialChannelState } from './channel-state';
import { HalvioFacadeState } from './halvio-facade-state';
import { MessageEvent } from './messages/message-events';
import { purged, withEvent } from './messages/message-cache';

/**
 * The state that the chat's loaders, commands and event handlers share. It decides nothing: each of
 * them reads it and writes what its own pure functions make of it.
 */
export class ChatStore {
  /** Plain maps: an entry is made by its first reader, which may be a computed signal. */
  private readonly channelStates = new Map<string, WritableSignal<ChannelState>>();

  constructor(
    readonly state: SignalState<HalvioFacadeState>,
    readonly generation: Generation,
  ) {}

  chat(chatId: string): InternalChat | undefined {
    return this.state.channels().entityMap.get(chatId);
  }

  /** Replaces one chat's record where it stands; the same record changes nothing. */
  patchChat(chatId: string, change: (chat: InternalChat) => InternalChat): void {
    patchState(this.state, ({ channels }) => ({ channels: withReplaced(channels, chatId, change) }));
  }

  message(chatId: string, messageId: string): ChatMessage | undefined {
    return this.channelState(chatId)().messages.entityMap.get(messageId);
  }

  channelState(chatId: string): Signal<ChannelState> {
    return this.writable(chatId).asReadonly();
  }

  get knownChatIds(): string[] {
    return [...this.channelStates.keys()];
  }

  patchChannel(chatId: string, change: (state: ChannelState) => Partial<ChannelState>): void {
    this.writable(chatId).update((state) => {
      const fields = Object.entries(change(state)) as [keyof ChannelState, unknown][];
      const isSame = fields.every(([field, value]) => state[field] === value);
      return isSame ? state : { ...state, ...Object.fromEntries(fields) };
    });
  }

  applyToMessages(chatId: string, event: MessageEvent): void {
    this.patchChannel(chatId, (state) => withEvent(state, event));
  }

  purgeMessages(chatId: string): void {
    this.patchChannel(chatId, (state) => ({ ...purged(state), usersTyping: [] }));
  }

  /** Views hold on to a chat's state, so it is emptied and never removed. */
  resetChannels(): void {
    for (const chatId of this.knownChatIds) {
      this.patchChannel(chatId, ({ cacheGeneration }) => ({
        ...initialChannelState,
        cacheGeneration: cacheGeneration + 1,
      }));
    }
  }

  private writable(chatId: string): WritableSignal<ChannelState> {
    let state = this.channelStates.get(chatId);
    if (!state) {
      state = signal(initialChannelState);
      this.channelStates.set(chatId, state);
    }
    return state;
  }
}
