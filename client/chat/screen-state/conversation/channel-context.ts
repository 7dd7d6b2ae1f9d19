import { Signal } from '@angular/core';
import { Params } from '@angular/router';

import { TextOf, textEnum } from '@common/protocol/text-enum';

import { MessageTarget } from '../message-list-events';

/** Whether a route of a conversation shows the chat itself or one of its threads. */
export const ChannelMode = textEnum('Channel', 'Thread');
export type ChannelMode = TextOf<typeof ChannelMode>;

/** The path of a side panel of a conversation. */
export type ChannelPanel = string;

/** A message to jump to. A new token asks for the jump again. */
export interface ContextMessageTarget extends MessageTarget {
  readonly token: unknown;
}

export interface MainViewLink {
  readonly commands: readonly unknown[];
  readonly queryParams?: Params;
}

/**
 * What a conversation view shows, and how it moves on. The same view runs as the window's main content, where
 * the address decides, and inside of other screens, which decide themselves.
 */
export abstract class ChannelContext {
  /** True for the window's main content, the only one that follows shortcuts and jumps and sets the title. */
  abstract readonly isPrimary: boolean;
  /** In a thread this is the channel that it belongs to. */
  abstract readonly channelId: Signal<string | undefined>;
  abstract readonly threadId: Signal<string | undefined>;
  /** The channel and the message on which a thread is being created. */
  abstract readonly parentChannelId: Signal<string | undefined>;
  abstract readonly messageId: Signal<string | undefined>;
  /** True while the chat itself is shown, and no thread. */
  abstract readonly isChannelMode: Signal<boolean>;
  abstract readonly isCreatingThread: Signal<boolean>;
  abstract readonly activePanel: Signal<ChannelPanel | null>;
  /** What the button that leads back from a thread is named after. */
  abstract readonly threadBackTarget: Signal<'Threads' | 'Channel'>;
  abstract readonly messageTarget: Signal<ContextMessageTarget | undefined>;
  /** Opens the same chat in the main view. */
  abstract readonly mainViewLink: Signal<MainViewLink | undefined>;

  abstract openPanel(panel: ChannelPanel): void;
  abstract closePanel(): void;
  /** Closes the side panel and any open thread. */
  abstract closeSidebar(): void;
  /** Resolves when the thread is shown. */
  abstract openThread(threadId: string): Promise<void>;
  abstract closeThread(): void;
  abstract backFromThread(): void;
  abstract createThread(channelId: string, messageId: string): void;
  abstract goToChannel(chatId: string): void;
  abstract close(): void;
}
