import { QuillDeltaToHtmlConverter } from 'quill-delta-to-html';

import { escapeHtml, isSafeAddress, linkStart } from './html';
import { RenderContext } from './message-format.types';
import { GROUP_PREFIX, channelMentionHtml, emojiHtml, mentionHtml } from './token-html';

/** Messages from before the markdown dialect: a JSON list of insert operations. */
export interface DeltaOperation {
  readonly insert?: string | DeltaInsert;
  readonly attributes?: Readonly<Record<string, unknown>>;
}

export interface DeltaInsert {
  readonly qvQuillEmoji?: { readonly id: string; readonly value: string };
  readonly mention?: { readonly id: string; readonly value: string; readonly denotationChar: string };
  readonly halvioLink?: { readonly url: string; readonly displayText?: string };
}

/** The operations of a delta, or nothing when the text is markdown. */
export function parseDelta(text: string): DeltaOperation[] | undefined {
  if (!text.startsWith('[')) {
    return undefined;
  }
  try {
    const parsed: unknown = JSON.parse(text);
    const first: unknown = Array.isArray(parsed) && parsed[0];
    return first && typeof first === 'object' && 'insert' in first ? (parsed as DeltaOperation[]) : undefined;
  } catch {
    return undefined;
  }
}

export function insertsOf(operations: readonly DeltaOperation[]): DeltaInsert[] {
  return operations
    .map(({ insert }) => insert)
    .filter((insert) => typeof insert === 'object' && insert !== null);
}

export function deltaToDisplayHtml(operations: DeltaOperation[], context: RenderContext): string {
  const converter = new QuillDeltaToHtmlConverter(operations, {
    urlSanitizer: (url) => (isSafeAddress(url) ? url : ''),
    linkTarget: '_blank',
    linkRel: 'noopener noreferrer',
  });
  converter.renderCustomWith(({ insert }) => insertHtml({ [insert.type]: insert.value }, context));
  return converter.convert();
}

function insertHtml({ qvQuillEmoji, mention, halvioLink }: DeltaInsert, context: RenderContext): string {
  if (qvQuillEmoji) {
    const { id, value } = qvQuillEmoji;
    const drawing = context.emojiLookup?.(id);
    return emojiHtml(id, drawing?.imageUrl ? drawing : { native: value });
  }
  if (mention) {
    const { id, value, denotationChar } = mention;
    if (denotationChar === '#') {
      return channelMentionHtml(id, value, context);
    }
    return mentionHtml(id, value, context, id.startsWith(GROUP_PREFIX) ? '@' : denotationChar);
  }
  if (halvioLink) {
    const text = escapeHtml(halvioLink.displayText || halvioLink.url);
    return isSafeAddress(halvioLink.url) ? `${linkStart(halvioLink.url)}${text}</a>` : text;
  }
  return '';
}

/** What a delta says without its formats. */
export function deltaToText(operations: readonly DeltaOperation[], urlForEmptyLinks = false): string {
  return operations
    .map(({ insert }) => {
      if (typeof insert === 'string') {
        return insert;
      }
      const { qvQuillEmoji, mention, halvioLink } = insert ?? {};
      return (
        (mention && mention.denotationChar + mention.value) ??
        qvQuillEmoji?.value ??
        halvioLink?.displayText ??
        (urlForEmptyLinks ? halvioLink?.url : undefined) ??
        ''
      );
    })
    .join('');
}
