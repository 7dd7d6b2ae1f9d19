import { NewMessage } from '@client/core/api/chat/messages-api';
import { FeatureEntry } from '@client/core/features/features';
import { Command } from '@client/ui-kit/commands/command';
import { LoadComponent } from '@client/ui-kit/commands/loaded-component.component';

import { ChatDraft } from '../../state/drafts/chat-draft';

/** What a message holds besides its text. */
export type EnclosedParts = Partial<Pick<NewMessage, 'body' | 'fileIds' | 'libraryFileIds'>>;

/**
 * Something that goes out with a text: files, say. It lies in the draft of its chat, leaves with the text, and comes
 * back with it when sending fails. Whoever opens a picker encloses what was picked in the draft that was given, wherever
 * the person is by then. `inject` works in all functions, and what they read from signals is followed.
 */
export interface EnclosureKind<Content = unknown> extends FeatureEntry {
  /** That of its enclosures. It also stands in kept drafts and never changes. */
  readonly kind: string;

  /** Behind the composer's paper clip. As long as it is the only one there, the clip itself has its name and runs it. */
  readonly tool?: Omit<Command<ChatDraft>, keyof FeatureEntry>;
  /** For images that are pasted into the composer. */
  readonly paste?: (files: readonly File[], draft: ChatDraft) => void;
  /** For what is dragged onto the conversation; the type is one of its data, "Files" for instance. */
  readonly drop?: { readonly type: string; readonly take: (data: DataTransfer, draft: ChatDraft) => void };

  /** Shows one above the tools, 64 pixels high, and gets what it holds as `content`. */
  readonly load: LoadComponent;
  /** For the button that removes it. */
  nameOf(content: Content): string;

  /** The text waits with it, while an upload runs for instance. */
  isReady?(content: Content): boolean;
  /** Files may first have to reach a thread that didn't exist before. A failure has been told: everything comes back. */
  partsOf(contents: readonly Content[], chatId: string): EnclosedParts | Promise<EnclosedParts>;
}

declare module '@client/core/features/features' {
  interface Feature {
    readonly enclosures?: readonly EnclosureKind[];
  }
}
