import { Signal, WritableSignal, signal } from '@angular/core';

import { ServerEventHandlers } from '@client/core/socket/server-events';
import { GuidUtils } from '@client/core/utils/guid-utils';
import { MessageBlockType } from '@common/protocol/chat-enums';
import { ServerEventOf } from '@common/protocol/server-event';

import { ChatStore } from '../../chat-store';
import { ShownMessage } from '../../shown-records';
import { withBlockIds } from './message-window';

const MOST = 50;

/** Messages of apps that the service doesn't keep: only this client shows them, until they are dismissed. */
export class EphemeralMessages {
  private readonly lists = new Map<string, WritableSignal<readonly ShownMessage[]>>();

  constructor(private readonly store: ChatStore) {}

  readonly socketHandlers: ServerEventHandlers = {
    EphemeralMessagePosted: (event) => {
      if (this.store.chat(event.channelId)) {
        this.list(event.channelId).update((messages) => [...messages, toMessage(event)].slice(-MOST));
      }
    },
  };

  readonly of = (chatId: string): Signal<readonly ShownMessage[]> => this.list(chatId);

  readonly dismiss = ({ id, chatId }: ShownMessage): void =>
    this.list(chatId).update((messages) => messages.filter((message) => message.id !== id));

  readonly clear = (): void => this.lists.forEach((list) => list.set([]));

  /** A plain map, because an entry may be created inside a computed signal, which can't write signals. */
  private list(chatId: string): WritableSignal<readonly ShownMessage[]> {
    let list = this.lists.get(chatId);
    if (!list) {
      list = signal([]);
      this.lists.set(chatId, list);
    }
    return list;
  }
}

function toMessage(event: ServerEventOf<'EphemeralMessagePosted'>): ShownMessage {
  const { channelId, blocks, text = '', integrationId, variant = 'default' } = event;
  return withBlockIds({
    id: `ephemeral-${GuidUtils.createGuid()}`,
    chatId: channelId,
    createdDateTime: new Date().toISOString(),
    body: blocks?.length ? blocks : [{ type: MessageBlockType.Text, text }],
    integrationId,
    isBotMessage: true,
    vm: { isEphemeral: true, ephemeralVariant: variant, bundleWithNext: false, bundleWithPrevious: false },
  });
}
