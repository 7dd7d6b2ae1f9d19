import { QuillDeltaToHtmlConverter } from 'quill-delta-to-html';

import { DeltaInsert, DeltaOperation } from '@common/messages/delta';
import { escapeHtml, isSafeAddress, linkStart } from '@common/messages/html';
import { GROUP_PREFIX } from '@common/messages/mentions';

import { RenderContext } from './message-format.types';
import { channelMentionHtml, emojiHtml, mentionHtml } from './token-html';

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
