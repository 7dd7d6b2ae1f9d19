import { ApplicationRef, DestroyRef, computed, inject, signal } from '@angular/core';

import { MessageBlockType } from '@client/core/records/chat-enums';

import { ChannelContext } from '../../state/conversation/channel-context';
import { HalvioDataState } from '../../state/halvio-data-state';
import { ReplyContext } from '../../state/reply-context';
import { givenBack } from './given-back';
import { ShownConversation } from './shown-conversation';

/** What leaves the composer when a message is sent. */
interface Outgoing {
  readonly text: string;
  readonly reply: ReplyContext | undefined;
}

/**
 * Sends what was written. Everything leaves the draft when the request starts; when that fails it comes back into
 * the draft of its chat, in front of what has been typed since, and with the draft into every composer that shows
 * it. Made in a field of the view.
 */
export class Sending {
  private readonly chats = inject(HalvioDataState);
  private readonly context = inject(ChannelContext);
  private readonly shown = inject(ShownConversation);
  private readonly app = inject(ApplicationRef);
  private readonly lifetime = inject(DestroyRef);

  /** What the next message answers. */
  readonly reply = computed(() => this.chats.getReplyDraft(this.shown.draftKey()));
  readonly isCreatingThread = signal(false);

  answer(reply: ReplyContext | undefined): void {
    this.chats.saveReplyDraft(this.shown.draftKey(), reply);
  }

  async send(chatId: string, text: string): Promise<void> {
    const outgoing = this.takeOut(chatId, text);
    try {
      await this.post(chatId, outgoing);
    } catch {
      // A toast has told why.
      this.giveBack(chatId, outgoing);
    }
  }

  async createThread(name: string, text: string): Promise<void> {
    const [parentChannelId, parentMessageId] = [this.shown.parentChannelId(), this.shown.parentMessageId()];
    if (this.isCreatingThread() || !parentChannelId) {
      return;
    }
    this.isCreatingThread.set(true);
    const outgoing = this.takeOut(parentMessageId, text);
    // An answer can only be written into a thread that exists.
    const followsLater = outgoing.reply !== undefined;
    let threadId: string | undefined;
    try {
      threadId = await this.chats.createThread({
        parentChannelId,
        parentMessageId,
        name,
        ...(!followsLater && { initialMessage: { body: textBody(text) } }),
      });
      if (threadId && followsLater) {
        await this.post(threadId, outgoing);
      }
    } catch {
      this.giveBack(threadId ?? parentMessageId, outgoing);
    }
    if (threadId) {
      await this.goToThread(threadId, parentMessageId);
    }
    this.isCreatingThread.set(false);
  }

  /** What was written before there was a thread, or until it shows, goes there; who has left stays away. */
  async goToThread(threadId: string, parentMessageId = this.shown.parentMessageId()): Promise<void> {
    if (!this.lifetime.destroyed && this.shown.draftKey() === parentMessageId) {
      await this.context.openThread(threadId);
      // The composer has gone with the former view. The next one takes over before another key comes.
      this.app.tick();
    }
    this.moveDraft(parentMessageId, threadId);
  }

  private moveDraft(from: string, to: string): void {
    const { text, reply } = this.takeOut(from, this.chats.getDraft(from));
    if (text) {
      this.save(to, givenBack(this.chats.getDraft(to), text), reply);
    }
  }

  private async post(chatId: string, { text, reply }: Outgoing): Promise<void> {
    await this.chats.postMessage({
      chatId,
      message: { body: textBody(text), replyToMessageId: reply?.messageId },
    });
  }

  private takeOut(draftKey: string, text: string): Outgoing {
    const reply = this.chats.getReplyDraft(draftKey);
    this.chats.saveReplyDraft(draftKey, undefined);
    this.chats.saveDraft(draftKey, '');
    return { text, reply };
  }

  private giveBack(draftKey: string, { text, reply }: Outgoing): void {
    this.save(draftKey, givenBack(text, this.chats.getDraft(draftKey)), reply);
  }

  /**
   * What the draft answers already stays so. Composers show it at once: the next key would put what they hold in its
   * place.
   */
  private save(draftKey: string, text: string, reply: ReplyContext | undefined): void {
    this.chats.saveDraft(draftKey, text);
    this.chats.saveReplyDraft(draftKey, this.chats.getReplyDraft(draftKey) ?? reply);
    this.app.tick();
  }
}

const textBody = (text: string) => [{ type: MessageBlockType.Text, text }];
