import { Service, inject } from '@angular/core';

import { ChatDraft } from '../../../state/drafts/chat-draft';
import { MessageDraftService } from '../../../state/drafts/message-draft.service';

interface UnsavedEdit {
  /** What the message said when the edit began. */
  readonly source: string;
  readonly text: string;
}

/** What people are writing in place of messages, so that it outlives the rows that it is written in, and the page. */
@Service()
export class UnsavedEdits {
  private readonly drafts = inject(MessageDraftService);

  /** Nothing when the message has changed meanwhile. */
  get(messageId: string, source: string): string | undefined {
    const edit = this.of(messageId).content();
    return edit.source === source ? edit.text : undefined;
  }

  keep(messageId: string, edit: UnsavedEdit): void {
    this.of(messageId).change(edit);
  }

  forget(messageId: string): void {
    this.of(messageId).change({ source: undefined, text: '' });
  }

  /** The message alone names the thread that is being started on it. */
  private of(messageId: string): ChatDraft {
    return this.drafts.of(`edit of ${messageId}`);
  }
}
