import { Signal, WritableSignal, inject, signal, untracked } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';
import { Subject } from 'rxjs';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { CollectionState, withReplaced, withoutIds } from '@client/core/facade/collection-state';
import { Generation } from '@client/core/facade/generation';
import { Loader, Reading } from '@client/core/facade/loader';
import { BusyIds } from '@client/core/utils/async/busy-ids';
import { withMarked } from '@client/core/utils/marked-ids';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatMembership, Space } from '@common/protocol/chat-records';
import { Permission } from '@common/protocol/permission';

import { ChannelState, initialChannelState } from './channel-state';
import { withChatRules } from './chats/chat-rules';
import { RaiseEvent } from './halvio-facade-events';
import { HalvioFacadeState } from './halvio-facade-state';
import { MessageEvent } from './messages/message-events';
import { purged, withEvent } from './messages/history/message-cache';
import { ShownChat, ShownMessage, ShownThread } from './shown-records';
import { withFields } from './with-fields';

/**
 * The state that the chat's loaders, commands and event handlers share. It decides nothing: each of
 * them reads it and writes what its own pure functions make of it.
 */
export class ChatStore {
  /**
   * A plain map, because an entry is created by its first reader, which may be a computed signal and can't
   * write signals.
   */
  private readonly channelStates = new Map<string, WritableSignal<ChannelState>>();

  private readonly threadSummaries = signal<ReadonlyMap<string, readonly ShownThread[]>>(new Map());
  /** The threads of all chats that have any, by the chat's id. */
  readonly threadSummariesByChat = this.threadSummaries.asReadonly();

  /**
   * The ids of chats and spaces that have changed while the store didn't hold them. If they are on their way, what
   * arrives may be outdated.
   */
  readonly missed = new Subject<string>();

  /** Chats and spaces that the person is leaving or archiving in this window. */
  readonly closing = new BusyIds();

  constructor(
    readonly state: SignalState<HalvioFacadeState>,
    readonly generation: Generation,
    private readonly nameOf: (members: readonly ChatMembership[]) => string,
    readonly raise: RaiseEvent,
  ) {}

  /** Creates a loader that belongs to this state. Call it in a constructor. */
  loader<Key extends string, Answer>(reading: Reading<Key, Answer>): Loader<Key> {
    const isAllowed = inject(AuthFacade).hasPermission(Permission.ReadMyInternalChats);
    return new Loader({ isAllowed, ...reading }, this.generation);
  }

  chat(chatId: string): ShownChat | undefined {
    return this.state.channels().entityMap.get(chatId);
  }

  /** The only way to write chats: what must hold between them is put right in the same step. */
  updateChats(change: (chats: CollectionState<ShownChat>) => CollectionState<ShownChat>): void {
    patchState(this.state, ({ channels, mutedChatIds }) => {
      const changed = change(channels);
      return { channels: changed === channels ? channels : this.withRules(changed, mutedChatIds) };
    });
  }

  /** Replaces one chat's record where it stands; the same record changes nothing. */
  patchChat(chatId: string, change: (chat: ShownChat) => ShownChat): void {
    if (this.chat(chatId)) {
      this.updateChats((chats) => withReplaced(chats, chatId, change));
    } else {
      this.missed.next(chatId);
    }
  }

  removeChat(chatId: string): void {
    this.setListed(chatId, false);
    if (this.chat(chatId)) {
      this.updateChats((chats) => withoutIds(chats, [chatId]));
    } else {
      this.missed.next(chatId);
    }
  }

  /** Whether this is a direct message that the person has hidden. */
  isHidden(chatId: string): boolean {
    return this.chat(chatId)?.type === ChatTypes.Direct && !this.state.listedChatIds().has(chatId);
  }

  setListed(chatId: string, isListed: boolean): void {
    patchState(this.state, ({ listedChatIds }) => ({
      listedChatIds: withMarked(listedChatIds, [chatId], isListed),
    }));
  }

  renameDirectMessages(): void {
    this.changeMutes((same) => same);
  }

  changeMutes(change: (mutedIds: ReadonlySet<string>) => ReadonlySet<string>): void {
    patchState(this.state, ({ channels, mutedChatIds: before }) => {
      const mutedChatIds = change(before);
      return { mutedChatIds, channels: this.withRules(channels, mutedChatIds) };
    });
  }

  /** The chat that a thread belongs to. Most threads are only known from the list of their channel. */
  parentIdOf(chatId: string): string | undefined {
    const chat = this.chat(chatId);
    return chat
      ? (chat.parentChannelId ?? undefined)
      : [...this.threadSummariesByChat().keys()].find((id) =>
          this.channelState(id)().threadSummaries.entityMap.has(chatId),
        );
  }

  /** Whether the person themselves is about to lose this chat, so that they needn't be told. */
  isBeingClosed(chatId: string): boolean {
    const places = [chatId, this.parentIdOf(chatId), this.chat(chatId)?.spaceId];
    return places.some((id) => id !== undefined && this.closing.has(id));
  }

  space(spaceId: string): Space | undefined {
    return this.state.spaces().entityMap.get(spaceId);
  }

  patchSpace(spaceId: string, change: (space: Space) => Space): void {
    if (this.space(spaceId)) {
      patchState(this.state, ({ spaces }) => ({ spaces: withReplaced(spaces, spaceId, change) }));
    } else {
      this.missed.next(spaceId);
    }
  }

  message(chatId: string, messageId: string): ShownMessage | undefined {
    return this.channelState(chatId)().messages.entityMap.get(messageId);
  }

  channelState(chatId: string): Signal<ChannelState> {
    return this.writable(chatId).asReadonly();
  }

  get knownChatIds(): string[] {
    return [...this.channelStates.keys()];
  }

  /** Changes what this client keeps about any chat beside its record, such as its messages and who is typing. */
  patchChannelState(chatId: string, change: (state: ChannelState) => Partial<ChannelState>): void {
    const state = this.writable(chatId);
    const before = untracked(state);
    const after = withFields(before, change(before));
    state.set(after);
    if (after.threadSummaries.entities !== before.threadSummaries.entities) {
      this.noteThreadSummaries(chatId, after.threadSummaries.entities);
    }
  }

  applyToMessages(chatId: string, event: MessageEvent): void {
    this.patchChannelState(chatId, (state) => withEvent(state, event));
  }

  purgeMessages(chatId: string): void {
    this.patchChannelState(chatId, (state) => ({ ...purged(state), usersTyping: [] }));
  }

  /** Empties the state of these chats. It isn't removed, because views hold on to it. */
  resetChannels(chatIds: readonly string[] = this.knownChatIds): void {
    for (const chatId of chatIds) {
      this.patchChannelState(chatId, ({ cacheGeneration }) => ({
        ...initialChannelState,
        cacheGeneration: cacheGeneration + 1,
      }));
    }
  }

  /** Drops what was read in these chats and their threads: no events tell any longer what happens there. */
  forgetContents(chatIds: readonly string[]): void {
    if (chatIds.length === 0) {
      return;
    }
    const isMeant = (chatId: string) =>
      chatIds.includes(chatId) || chatIds.includes(this.parentIdOf(chatId) ?? '');
    const left = this.knownChatIds.filter(isMeant);
    this.resetChannels(left);
    patchState(this.state, ({ referenceMessages }) => ({
      referenceMessages: withoutIds(
        referenceMessages,
        referenceMessages.entities.filter(({ chatId }) => left.includes(chatId)).map(({ id }) => id),
      ),
    }));
  }

  private withRules(
    chats: CollectionState<ShownChat>,
    mutedIds: ReadonlySet<string>,
  ): CollectionState<ShownChat> {
    return withChatRules(chats, { nameOf: this.nameOf, mutedIds });
  }

  private noteThreadSummaries(chatId: string, summaries: readonly ShownThread[]): void {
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
