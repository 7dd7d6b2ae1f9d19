import { Signal, WritableSignal, signal, untracked } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { CollectionState, withReplaced } from '@client/core/facade/collection-state';
import { Generation } from '@client/core/facade/generation';
import {
  ChatMembership,
  ChatMessage,
  ChatThreadSummary,
  InternalChat,
  Space,
} from '@client/core/records/chat-records';

import { ChannelState, initialChannelState } from './channel-state';
import { withChatRules } from './chats/chat-list';
import { RaiseEvent } from './halvio-facade-events';
import { HalvioFacadeState } from './halvio-facade-state';
import { MessageEvent } from './messages/message-events';
import { purged, withEvent } from './messages/message-cache';
import { withFields } from './with-fields';

/**
 * The state that the chat's loaders, commands and event handlers share. It decides nothing: each of
 * them reads it and writes what its own pure functions make of it.
 */
export class ChatStore {
  /** Plain maps: an entry is made by its first reader, which may be a computed signal. */
  private readonly channelStates = new Map<string, WritableSignal<ChannelState>>();

  private readonly threadSummaries = signal<ReadonlyMap<string, readonly ChatThreadSummary[]>>(new Map());
  /** Of all chats that have some, by the chat's id. */
  readonly threadSummariesByChat = this.threadSummaries.asReadonly();

  constructor(
    readonly state: SignalState<HalvioFacadeState>,
    readonly generation: Generation,
    private readonly nameOf: (members: readonly ChatMembership[]) => string,
    readonly raise: RaiseEvent,
  ) {}

  chat(chatId: string): InternalChat | undefined {
    return this.state.channels().entityMap.get(chatId);
  }

  /** The only way to write chats: what must hold between them is put right in the same step. */
  updateChats(change: (chats: CollectionState<InternalChat>) => CollectionState<InternalChat>): void {
    patchState(this.state, ({ channels }) => {
      const changed = change(channels);
      return { channels: changed === channels ? channels : withChatRules(changed, this.nameOf) };
    });
  }

  /** Replaces one chat's record where it stands; the same record changes nothing. */
  patchChat(chatId: string, change: (chat: InternalChat) => InternalChat): void {
    this.updateChats((chats) => withReplaced(chats, chatId, change));
  }

  renameDirectMessages(): void {
    patchState(this.state, ({ channels }) => ({ channels: withChatRules(channels, this.nameOf) }));
  }

  space(spaceId: string): Space | undefined {
    return this.state.spaces().entityMap.get(spaceId);
  }

  patchSpace(spaceId: string, change: (space: Space) => Space): void {
    patchState(this.state, ({ spaces }) => ({ spaces: withReplaced(spaces, spaceId, change) }));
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
    const state = this.writable(chatId);
    const before = untracked(state);
    const after = withFields(before, change(before));
    state.set(after);
    if (after.threadSummaries.entities !== before.threadSummaries.entities) {
      this.noteThreadSummaries(chatId, after.threadSummaries.entities);
    }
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

  private noteThreadSummaries(chatId: string, summaries: readonly ChatThreadSummary[]): void {
    this.threadSummaries.update((all) => {
      const changed = new Map(all);
      if (summaries.length > 0) {
        changed.set(chatId, summaries);
      } else {
        changed.delete(chatId);
      }
      return changed;
    });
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
