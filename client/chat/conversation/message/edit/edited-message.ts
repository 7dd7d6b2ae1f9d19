import { MessageBlockType } from '@common/protocol/chat-enums';
import { ChatMessage } from '@common/protocol/chat-records';

import { saysNothing } from '../text/readable-blocks';

/** The text that an edit begins with. */
export function editableText({ body: [first] }: Pick<ChatMessage, 'body'>): string {
  return first?.type === MessageBlockType.Text ? (first.text ?? '') : '';
}

/** The message with another text and everything else that it holds. */
export function withText<Message extends Pick<ChatMessage, 'body'>>(message: Message, text: string): Message {
  const [first, ...others] = message.body;
  const body =
    first?.type === MessageBlockType.Text
      ? [{ ...first, text }, ...others]
      : [{ type: MessageBlockType.Text, text }, ...message.body];
  return { ...message, body };
}

/** Whether an edit leaves the message empty, which means that the person wants to delete it. */
export function leavesNothing(
  { attachments, body }: Pick<ChatMessage, 'attachments' | 'body'>,
  text: string,
): boolean {
  const hasGif = body.some(({ type }) => type === MessageBlockType.GiphyMessageBlock);
  return saysNothing(text) && !attachments?.length && !hasGif;
}
