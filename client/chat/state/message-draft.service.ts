import { Service, WritableSignal, inject, signal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';

import { ReplyContext } from './reply-context';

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
  private readonly texts = this.drafts('');
  private readonly attachments = this.drafts<readonly DraftAttachment[] | undefined>(undefined);
  private readonly replies = this.drafts<ReplyContext | undefined>(undefined);

  /** Read by signals that follow later drafts. */
  readonly getMessageDraft = (chatId: string): string => this.texts(chatId)();
  readonly getAttachmentsDraft = (chatId: string) => this.attachments(chatId)();
  readonly getReplyDraft = (chatId: string) => this.replies(chatId)();

  readonly saveDraft = (chatId: string, text: string): void => this.texts(chatId).set(text);
  readonly saveAttachmentsDraft = (chatId: string, list: readonly DraftAttachment[] | undefined): void =>
    this.attachments(chatId).set(list);
  readonly saveReplyDraft = (chatId: string, reply: ReplyContext | undefined): void =>
    this.replies(chatId).set(reply);

  /** One kind of draft, by chat. */
  private drafts<Value>(nothing: Value): (chatId: string) => WritableSignal<Value> {
    const userId = inject(AuthFacade).currentUserId;
    const all = new Map<string, WritableSignal<Value>>();
    return (chatId) => {
      const key = `${userId() ?? ''}/${chatId}`;
      const draft = all.get(key) ?? signal(nothing);
      all.set(key, draft);
      return draft;
    };
  }
}
