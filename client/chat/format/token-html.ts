import {
  emojiSpriteClass,
  spriteCellForUnified,
  unifiedOf,
  useNativeEmoji,
} from '@client/ui-kit/emoji/emoji-index';
import { escapeHtml } from '@common/messages/html';
import { GROUP_PREFIX, isBroadcast } from '@common/messages/mentions';

import { EmojiDrawing, ReaderContext, RenderContext } from './message-format.types';

/** An id as it may stand in a class or an address fragment. */
const safeId = (id: string) => id.replace(/[^A-Za-z0-9._-]/g, '');

/** The sanitizer keeps classes but no data attributes, so that the class carries who is mentioned. */
function mentionAttributes(classes: string, identity: string, id: string): string {
  const isPerson = id && !isBroadcast(id);
  return `class="${classes}${isPerson ? ` ${identity}${id}` : ''}"${isPerson ? ' role="button" tabindex="0"' : ''}`;
}

/** A person, a group (id with its prefix) or a broadcast. */
export function mentionHtml(
  id: string,
  label: string | undefined,
  { usersMap, groupNames }: ReaderContext,
  denotation = '@',
): string {
  const isGroup = id.startsWith(GROUP_PREFIX);
  const groupId = isGroup ? id.slice(GROUP_PREFIX.length) : '';
  const name = escapeHtml(
    (isGroup ? groupNames?.get(groupId) : usersMap.get(id)?.displayName) || label || groupId || id,
  );
  const attributes = isGroup
    ? mentionAttributes('mention mention-group', 'mention-group-id-', safeId(groupId))
    : mentionAttributes('mention', 'mention-user-id-', safeId(id));
  return `<span ${attributes} data-denotation-char="@" data-id="${escapeHtml(id)}" data-value="${name}">${escapeHtml(denotation)}${name}</span>`;
}

/** A mentioned channel. It is a link only if the reader may open it. */
export function channelMentionHtml(
  id: string,
  label: string | undefined,
  { channelResolutions, forEditor }: Pick<RenderContext, 'channelResolutions' | 'forEditor'>,
): string {
  const { status, name: currentName } = channelResolutions?.get(id) ?? { status: 'unresolvable' };
  const name = escapeHtml(currentName || label || id);
  if (forEditor) {
    return `<span class="mention" data-denotation-char="#" data-id="${escapeHtml(id)}" data-value="${name}">#${name}</span>`;
  }
  if (status === 'unresolvable') {
    return `<span class="mention mention-channel mention-channel-unresolvable">#${name}</span>`;
  }
  const goTo = status === 'resolved' ? ` aria-label="Go to #${name}"` : '';
  return `<a class="mention mention-channel mention-channel-${status}" href="#channel-${safeId(id)}"${goTo}>#${name}</a>`;
}

/** Every emoji also has its text, which is copied and read out with the rest where a picture is drawn for it. */
export function emojiHtml(id: string, { native, imageUrl }: EmojiDrawing): string {
  const outer = (attribute: string, inner: string) =>
    `<span class="qv-ql-emoji qv-quill-emoji" data-denotation-char=":" data-id="${escapeHtml(id)}" ${attribute}>${inner}</span>`;
  if (imageUrl) {
    return outer(
      `data-image-url="${escapeHtml(imageUrl)}"`,
      `<span class="qv-ql-emoji-custom qv-ql-emoji-custom-${escapeHtml(id)}">:${escapeHtml(id)}:</span>`,
    );
  }
  const value = escapeHtml(native);
  return outer(
    `data-value="${value}"`,
    useNativeEmoji
      ? `<span class="qv-ql-emoji-native">${value}</span>`
      : `<span class="${emojiSpriteClass(spriteCellForUnified(unifiedOf(native)))}">${value}</span>`,
  );
}
