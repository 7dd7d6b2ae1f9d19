import { parseDelta } from '@common/messages/delta';
import { ExtractedMentions, extractMentions } from '@common/messages/mentions';
import { MessageBlockType } from '@common/protocol/chat-enums';
import { MessageBlock } from '@common/protocol/chat-records';

import { DeltaTextUtils } from '../../../format/delta-text-utils';
import { MessageFormatConverter } from '../../../format/message-format-converter';

/** A text block that has something to show. */
export interface ReadableBlock {
  readonly id: string;
  readonly text: string;
  readonly mentions: ExtractedMentions;
}

/** A lone mention, emoji or link has no text of its own and still says something. */
export function saysNothing(text: string): boolean {
  const source = parseDelta(text) ?? text;
  return (
    !DeltaTextUtils.getUnformattedText(text)?.trim() &&
    !MessageFormatConverter.hasMention(source) &&
    !MessageFormatConverter.hasEmoji(source) &&
    !MessageFormatConverter.hasLink(source)
  );
}

export function readableBlocks(body: readonly MessageBlock[]): ReadableBlock[] {
  return body.flatMap(({ type, text, id }, index) =>
    type === MessageBlockType.Text && text && !saysNothing(text)
      ? [
          {
            id: id ?? String(index),
            text,
            mentions: extractMentions(parseDelta(text) ?? text),
          },
        ]
      : [],
  );
}
