import { Editor } from '@tiptap/core';
import { closeHistory } from '@tiptap/pm/history';
import { EditorState } from '@tiptap/pm/state';

import { EmojiRecord } from '@client/ui-kit/emoji/emoji-record';

import { EmojiAttributes } from '../../format/editor/emoji-node';

/** An emoticon between two blanks, of which the last was just written. An 8 without a nose is a number. */
const EMOTICON = /(?:^|\s)((?:[:;=][-^]?|8[-^])[)D(\\/Pp])\s$/;
const LONGEST = 10;

interface Emoticon {
  readonly text: string;
  readonly from: number;
}

function emoticonBeforeCaret({ selection }: EditorState): Emoticon | undefined {
  const { $from, empty } = selection;
  if (!empty || $from.parent.type.spec.code || $from.marks().some(({ type }) => type.spec.code)) {
    return undefined;
  }
  const start = Math.max(0, $from.parentOffset - LONGEST);
  const before = $from.parent.textBetween(start, $from.parentOffset, null, ({ type }) =>
    type.name === 'hardBreak' ? '\n' : '\uFFFC',
  );
  const text = EMOTICON.exec(before)?.[1];
  return text ? { text, from: $from.pos - 1 - text.length } : undefined;
}

/** Puts an emoji in the place of an emoticon, unless the person has gone on writing there meanwhile. */
export async function replaceEmoticonsWithEmoji(
  editor: Editor,
  emojiFor: (text: string) => Promise<EmojiRecord | undefined>,
): Promise<void> {
  const emoticon = emoticonBeforeCaret(editor.state);
  if (!emoticon) {
    return;
  }
  const { text, from } = emoticon;
  const to = from + text.length;
  const emoji = await emojiFor(text);
  const node = emoji && editor.schema.nodes['halvioEmoji']?.create({ ...emojiAttributes(emoji) });
  if (!node || editor.isDestroyed || to > editor.state.doc.content.size) {
    return;
  }
  if (editor.state.doc.textBetween(from, to) === text) {
    editor.view.dispatch(closeHistory(editor.state.tr.replaceWith(from, to, node)));
  }
}

export function emojiAttributes({ id, native, colons, imageUrl }: EmojiRecord): EmojiAttributes {
  return { id, value: native || null, colons, imageUrl: imageUrl ?? null };
}
