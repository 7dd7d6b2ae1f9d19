import { Service, WritableSignal, inject, signal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';

/** A file that was picked and not sent yet. */
export interface DraftAttachment {
  readonly fileId: string;
  readonly file: File;
}

/**
 * What people have begun to write, until the page is closed. Everybody finds only their own drafts, also when
 * somebody else was signed in meanwhile.
 */
@Service()
export class MessageDraftService {
  private readonly auth = inject(AuthFacade);
  private readonly texts = new Map<string, WritableSignal<string>>();
  private readonly attachments = new Map<string, WritableSignal<readonly DraftAttachment[] | undefined>>();

  /** Read by signals that follow later drafts. */
  readonly getMessageDraft = (chatId: string): string => this.text(chatId)();
  readonly getAttachmentsDraft = (chatId: string) => this.list(chatId)();

  readonly saveDraft = (chatId: string, text: string): void => this.text(chatId).set(text);
  readonly saveAttachmentsDraft = (chatId: string, list: readonly DraftAttachment[] | undefined): void =>
    this.list(chatId).set(list);

  private text(chatId: string): WritableSignal<string> {
    return entry(this.texts, this.keyOf(chatId), () => signal(''));
  }

  private list(chatId: string): WritableSignal<readonly DraftAttachment[] | undefined> {
    return entry(this.attachments, this.keyOf(chatId), () => signal(undefined));
  }

  private keyOf(chatId: string): string {
    return `${this.auth.currentUserId() ?? ''}/${chatId}`;
  }
}

function entry<Value>(entries: Map<string, Value>, key: string, create: () => Value): Value {
  const value = entries.get(key) ?? create();
  entries.set(key, value);
  return value;
}
