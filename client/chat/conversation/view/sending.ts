import { inject, signal } from '@angular/core';

import { MessageBlockType } from '@client/core/records/chat-enums';

import { ChannelContext } from '../../state/conversation/channel-context';
import { HalvioDataState } from '../../state/halvio-data-state';
import { ReplyContext } from '../message/message.component';
import { givenBack } from './given-back';

/** What leaves the composer when a message is sent. */
interface Outgoing {
  readonly text: string;
  readonly reply: ReplyContext | undefined;
}

/** The composer as the sending sees it. */
export interface SendingComposer {
  getSerializedContent(): string;
  setSerializedContent(text: string): void;
}

/**
 * Sends what was written. Everything leaves the composer when the request starts and comes back when it fails,
 * in front of what has been typed since: into the composer while it still shows that chat, else into its draft.
 */
export class Sending {
  private readonly chats = inject(HalvioDataState);
  private readonly context = inject(ChannelContext);

  readonly reply = signal<ReplyContext | undefined>(undefined);
  readonly isCreatingThread = signal(false);

  constructor(
    /** The chat that the composer writes to now; for a new thread the message that it hangs on. */
    private readonly draftKey: () => string,
    private readonly composer: () => SendingComposer | undefined,
  ) {}

  async send(chatId: string, text: string): Promise<void> {
    const outgoing = this.takeOut(text);
    try {
      await this.post(chatId, outgoing);
    } catch {
      // A toast has told why.
      this.giveBack(chatId, outgoing);
    }
  }

  async createThread(
    parentChannelId: string,
    parentMessageId: string,
    name: string,
    text: string,
  ): Promise<void> {
    if (this.isCreatingThread()) {
      return;
    }
    this.isCreatingThread.set(true);
    const outgoing = this.takeOut(text);
    // A reply can only be written into a thread that exists.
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
    } finally {
      this.isCreatingThread.set(false);
    }
    if (threadId && this.draftKey() === parentMessageId) {
      this.context.openThread(threadId);
    }
  }

  private async post(chatId: string, { text, reply }: Outgoing): Promise<void> {
    await this.chats.postMessage({
      chatId,
      message: { body: textBody(text), replyToMessageId: reply?.messageId },
    });
  }

  private takeOut(text: string): Outgoing {
    const reply = this.reply();
    this.reply.set(undefined);
    this.composer()?.setSerializedContent('');
    this.chats.saveDraft(this.draftKey(), '');
    return { text, reply };
  }

  private giveBack(key: string, { text, reply }: Outgoing): void {
    if (this.draftKey() === key) {
      const composer = this.composer();
      const restored = givenBack(text, composer?.getSerializedContent() ?? '');
      composer?.setSerializedContent(restored);
      this.chats.saveDraft(key, restored);
      this.reply.update((current) => current ?? reply);
    } else {
      this.chats.saveDraft(key, givenBack(text, this.chats.getDraft(key)));
    }
  }
}

const textBody = (text: string) => [{ type: MessageBlockType.Text, text }];
