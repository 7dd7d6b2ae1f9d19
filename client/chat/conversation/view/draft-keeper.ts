import { Signal, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, throttleTime } from 'rxjs';

import { TiptapMessageInputComponent } from '../../composer/tiptap-message-input.component';
import { ShownConversation } from './shown-conversation';
import { HalvioDataState } from '../../screen-state/halvio-data-state';

const TYPING_PAUSE_MS = 2000;

/**
 * Shows a chat's draft in its composers. The text may have been left there, given back by a failed request, or typed in
 * another view. Create it in a field: it uses `inject`.
 */
export class DraftKeeper {
  private readonly chats = inject(HalvioDataState);
  private readonly shown = inject(ShownConversation);
  private readonly typingNotices = new Subject<string>();
  /** The text that the composer got last, and for which draft. */
  private held: { readonly composer: unknown; readonly key: string; readonly text: string } | undefined;

  constructor(private readonly composer: Signal<TiptapMessageInputComponent | undefined>) {
    effect(() => this.showDraft());
    this.typingNotices
      .pipe(throttleTime(TYPING_PAUSE_MS), takeUntilDestroyed())
      .subscribe((chatId) => void this.chats.postUserTyping(chatId).catch(() => undefined));
  }

  /**
   * Stores what the person has written. Others are told that somebody types only when the text has really
   * changed.
   */
  textChanged(text: string): void {
    const [key, chatId, composer] = [this.shown.draftKey(), this.shown.chatId(), this.composer()];
    if (!key || text === this.chats.getDraft(key)) {
      return;
    }
    this.held = { composer, key, text };
    this.chats.saveDraft(key, text);
    if (chatId && text) {
      this.typingNotices.next(chatId);
    }
  }

  /** Also called at once when a message is sent, so that a second Enter finds nothing. */
  showDraft(): void {
    const [composer, key] = [this.composer(), this.shown.draftKey()];
    const text = key ? this.chats.getDraft(key) : '';
    const isNew = this.held?.composer !== composer;
    if (!composer || (!isNew && this.held?.key === key && this.held.text === text)) {
      return;
    }
    this.held = { composer, key, text };
    // A new composer is empty already, so an empty text needn't be put in.
    if (text || !isNew) {
      untracked(() => composer.setSerializedContent(text));
    }
  }
}
