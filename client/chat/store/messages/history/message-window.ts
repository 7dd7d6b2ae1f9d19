import { CollectionState, newCollection } from '@client/core/facade/collection-state';

import { ShownMessage } from '../../shown-records';
import { bundled, bundledAt } from './message-bundler';

/**
 * The part of a chat's history that the client holds: one stretch without holes, oldest first. Every
 * function returns a new window, or the same one when nothing changes.
 */
export interface MessageWindow {
  readonly messages: CollectionState<ShownMessage>;
  /** Whether the oldest message of the chat is in the window. */
  readonly loadedAllMessages: boolean;
  /** Whether a page has been loaded since the window was last emptied, perhaps an empty one. */
  readonly loadedSomeMessages: boolean;
  /** Whether the service has messages that are newer than the window. */
  readonly hasNewerMessagesToLoad: boolean;
}

export const emptyWindow: MessageWindow = {
  messages: newCollection<ShownMessage>(),
  loadedAllMessages: false,
  loadedSomeMessages: false,
  hasNewerMessagesToLoad: false,
};

/** Block ids change with an edit, so that an edited block is drawn anew. */
export function withBlockIds(message: ShownMessage): ShownMessage {
  const edited = message.editedDateTime ? `-${message.editedDateTime}` : '';
  return {
    ...message,
    body: (message.body ?? []).map((block, index) => ({ ...block, id: `${message.id}-${index}${edited}` })),
  };
}

const byTime = (a: ShownMessage, b: ShownMessage) =>
  a.createdDateTime < b.createdDateTime ? -1 : Number(a.createdDateTime > b.createdDateTime);

function withMessages(window: MessageWindow, messages: readonly ShownMessage[]): MessageWindow {
  return {
    ...window,
    messages: {
      ...window.messages,
      entities: messages,
      entityMap: new Map(messages.map((message) => [message.id, message])),
    },
  };
}

/** Adds a page to the window. Pages may arrive in any order. */
export function withPage(window: MessageWindow, page: readonly ShownMessage[]): MessageWindow {
  const incoming = new Set(page.map(({ id }) => id));
  const kept = window.messages.entities.filter(({ id }) => !incoming.has(id));
  return withMessages(window, bundled([...kept, ...page.map(withBlockIds)].sort(byTime)));
}

/** The position at which a message belongs by its time; mostly the end. */
function indexFor(messages: readonly ShownMessage[], { createdDateTime }: ShownMessage): number {
  let index = messages.length;
  while (index > 0 && (messages[index - 1] as ShownMessage).createdDateTime > createdDateTime) {
    index--;
  }
  return index;
}

/** Sets the bundle flags of a message and its neighbours anew. */
function rebundledAround(messages: ShownMessage[], index: number): ShownMessage[] {
  for (let i = Math.max(0, index - 1); i <= Math.min(messages.length - 1, index + 1); i++) {
    messages[i] = bundledAt(messages, i);
  }
  return messages;
}

/**
 * Adds a message that was just written or is sent again, but only where the window reaches the newest
 * messages. After a gap it would become the cursor of the next page, and what lies between would never be
 * loaded.
 */
export function withPosted(window: MessageWindow, posted: ShownMessage): MessageWindow {
  const { entities, entityMap } = window.messages;
  const held = entityMap.get(posted.id);
  if (held) {
    return withChanged(window, posted.id, (message) => ({ ...posted, vm: message.vm }));
  }
  const oldest = entities[0];
  const isBehindGap =
    window.hasNewerMessagesToLoad ||
    (!window.loadedAllMessages && oldest !== undefined && posted.createdDateTime < oldest.createdDateTime);
  if (!window.loadedSomeMessages || isBehindGap) {
    return window;
  }
  const index = indexFor(entities, posted);
  return withMessages(
    window,
    rebundledAround(entities.toSpliced(index, 0, withBlockIds({ ...posted, vm: posted.vm ?? {} })), index),
  );
}

/** The window with one message replaced in place. */
export function withChanged(
  window: MessageWindow,
  id: string,
  change: (message: ShownMessage) => ShownMessage,
): MessageWindow {
  const held = window.messages.entityMap.get(id);
  const changed = held && change(held);
  if (!changed || changed === held) {
    return window;
  }
  const { entities } = window.messages;
  const index = entities.indexOf(held);
  const messages = entities.with(index, withBlockIds(changed));
  return withMessages(window, rebundledAround(messages, index));
}

export function withoutMessage(window: MessageWindow, id: string): MessageWindow {
  const { entities, entityMap } = window.messages;
  const held = entityMap.get(id);
  if (!held) {
    return window;
  }
  const index = entities.indexOf(held);
  return withMessages(window, rebundledAround(entities.toSpliced(index, 1), index));
}
