import { NewMessage } from '@client/core/api/chat/messages-api';
import { FeatureEntry } from '@client/core/features/features';
import { CommandEntry } from '@client/ui-kit/commands/command-entry';
import { LoadComponent } from '@client/ui-kit/commands/loaded-component.component';

import { ChatDraft } from '../../screen-state/drafts/chat-draft';

/** What a message holds besides its text. */
export type EnclosedParts = Partial<Pick<NewMessage, 'body' | 'fileIds' | 'libraryFileIds'>>;

/**
 * Something that goes out with a text: files, say. It lies in the draft of its chat, leaves with the text, and comes
 * back with it when sending fails. Whoever opens a picker encloses what was picked in the draft that was given, wherever
 * the person is by then. `inject` works in all functions, and what they read from signals is followed.
 */
export interface EnclosureKind<Content = unknown> extends FeatureEntry {
  /** The name that enclosures of this kind carry. Stored drafts contain it, so it never changes. */
  readonly kind: string;

  /** The entry behind the composer's paper clip, which runs it at once while it is the only one. */
  readonly tool?: Omit<CommandEntry<ChatDraft>, keyof FeatureEntry>;
  /**
   * Another way to add one: a command that people type and the client runs itself. The service's lists say where it is
   * offered. `text` is what stands behind the command.
   */
  readonly command?: { readonly name: string; readonly run: (draft: ChatDraft, text: string) => void };
  /** Why nothing more can be added now. The paper clip is disabled then and shows this as its tooltip. */
  readonly whyDisabled?: (draft: ChatDraft) => string | undefined;
  /** Takes images that are pasted into the composer. */
  readonly paste?: (files: readonly File[], draft: ChatDraft) => void;
  /**
   * Takes what is dragged onto the conversation; `type` is one of the drag's data types, "Files" for
   * instance. While it is dragged there, `invitation` covers the conversation and gets its name as `destination`.
   */
  readonly drop?: {
    readonly type: string;
    readonly take: (data: DataTransfer, draft: ChatDraft) => void;
    readonly invitation: LoadComponent;
  };

  /** Shows below the composer how far the uploads of a chat are. It gets the id of the chat as `chatId`. */
  readonly progress?: { readonly isShown: (chatId: string) => boolean; readonly load: LoadComponent };

  /**
   * The component that shows an enclosure above the tools, 64 pixels high. It gets what the enclosure holds as
   * `content`.
   */
  readonly load: LoadComponent;
  /** The name in the tooltip of the button that removes it. */
  nameOf(content: Content): string;

  /** Sending waits until this is true. It is false while an upload runs, for instance. */
  isReady?(content: Content): boolean;
  /**
   * What the message holds for these enclosures. May take time: files, say, first have to be shared with a thread that
   * was just created. When it rejects, it has reported the failure, and everything returns to the draft.
   */
  partsOf(contents: readonly Content[], chatId: string): EnclosedParts | Promise<EnclosedParts>;
}

declare module '@client/core/features/features' {
  interface Feature {
    readonly enclosures?: readonly EnclosureKind[];
  }
}
