import { createSpriteSpan, useNativeEmoji } from '@client/ui-kit/emoji/emoji-index';
import { EmojiRecord } from '@client/ui-kit/emoji/emoji-record';

/** A row of the popup: the emoji and its code, which is the same for every skin tone. */
export function emojiRow(emoji: EmojiRecord): HTMLElement {
  const row = document.createElement('div');
  row.className = 'halvio-emoji-suggestion';
  const code = document.createElement('span');
  code.textContent = emoji.colons.replace(/::skin-tone-\d:$/, ':');
  row.append(drawingOf(emoji), code);
  return row;
}

function drawingOf({ imageUrl, native, colons, unified }: EmojiRecord): HTMLElement {
  if (imageUrl) {
    const image = document.createElement('img');
    image.className = 'qv-ql-emoji-custom';
    image.src = imageUrl;
    image.alt = colons;
    return image;
  }
  if (!useNativeEmoji) {
    return createSpriteSpan(unified);
  }
  const text = document.createElement('span');
  text.className = 'halvio-inline-emoji';
  text.textContent = native;
  return text;
}
