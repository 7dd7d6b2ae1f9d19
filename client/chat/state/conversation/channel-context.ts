import { Signal } from '@angular/core';
import { Params } from '@angular/router';
import { TextOf, textEnum } from '@client/core/utils/text-enum';

import { MessageTarget } from '../message-list-events';

/** What the routes of a conversation show, as their data says. */
export const ChannelMode = textEnum('Channel', 'Thread');
export type ChannelMode = TextOf<typeof ChannelMode>;

/** The path of a side panel of a conversation. */
export type ChannelPanel = string;

/** A message to jump to, once for each token. */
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
  /** The window's main content: only that follows shortcuts, titles and jumps. */
  abstract readonly isPrimary: boolean;
  /** Of a thread the channel that it belongs to. */
  abstract readonly channelId: Signal<string | undefined>;
  abstract readonly threadId: Signal<string | undefined>;
  /** Where a thread is being created. */
  abstract readonly parentChannelId: Signal<string | undefined>;
  abstract readonly messageId: Signal<string | undefined>;
  /** The chat itself is shown, and no thread. */
  abstract readonly isChannelMode: Signal<boolean>;
  abstract readonly isCreatingThread: Signal<boolean>;
  abstract readonly activePanel: Signal<ChannelPanel | null>;
  /** Names the way back from a thread. */
  abstract readonly threadBackTarget: Signal<'Threads' | 'Channel'>;
  abstract readonly messageTarget: Signal<ContextMessageTarget | undefined>;
  /** Opens the same chat in the main view. */
  abstract readonly mainViewLink: Signal<MainViewLink | undefined>;

  abstract openPanel(panel: ChannelPanel): void;
  abstract closePanel(): void;
  /** The panel and any thread. */
  abstract closeSidebar(): void;
  /** Ends when the thread is shown. */
  abstract openThread(threadId: string): Promise<void>;
  abstract closeThread(): void;
  abstract backFromThread(): void;
  abstract createThread(channelId: string, messageId: string): void;
  abstract goToChannel(chatId: string): void;
  abstract close(): void;
}
