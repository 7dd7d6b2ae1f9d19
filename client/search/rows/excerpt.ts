import { escapeMarkdownText } from '@client/chat/format/escapes';
import { StringUtils } from '@client/core/utils/string-utils';
import { MessageBlockType } from '@common/protocol/chat-enums';
import { ChatMessage, MessageBlock } from '@common/protocol/chat-records';

/** Stands between asterisks of the text itself, so that they don't look like the marks around terms. */
const JOINER = '\u2060';
const SHOWN_EXCERPTS = 2;

/** The terms between the marks, as they are written in the text. */
export const extractSearchTerms = (excerpt: string): string[] =>
  [...excerpt.matchAll(/\*\*(.+?)\*\*/g)].map(([, term = '']) => term.replaceAll(JOINER, ''));

export const termsOf = (excerpts: readonly string[]): string[] =>
  excerpts.slice(0, SHOWN_EXCERPTS).flatMap(extractSearchTerms);

/** An excerpt as message text, escaped so that each character means only itself. */
export function textOf(excerpt: string): string {
  const plain = excerpt.replaceAll('**', '').replaceAll(JOINER, '');
  return `…${escapeMarkdownText(StringUtils.stripTrailingPunctuation(plain.replace(/^[\s…]+/, '')))}…`;
}

/** The message with its excerpts in the place of its text. */
export const excerptOf = (message: ChatMessage, excerpts: readonly string[]): ChatMessage => ({
  ...message,
  editedDateTime: undefined,
  body: excerpts.slice(0, SHOWN_EXCERPTS).map((excerpt): MessageBlock => ({
    id: crypto.randomUUID(),
    type: MessageBlockType.Text,
    text: textOf(excerpt),
  })),
});
