import type { TextMeasure } from '../conversation/list/rows/text-measure';
import { AppCard } from './app-card';

/** Margins, border and padding. */
const FRAME = 8 + 2 + 32;
const TEXT_WIDTH = 338;
/** The status beside the title: its padding with the gap, and about what a letter takes. */
const STATUS_FRAME = 20;
const STATUS_LETTER = 5.5;
const FIELD_LABEL_WIDTH = 100;
const FIELD_VALUE_WIDTH = 230;
const SECTION_GAP = 8;
const FIELD_GAP = 4;
/** Room above the text and the link. */
const MARGIN = 4;
const TITLE = 20;
const LINE = 18;
const SMALL_FONT = 'var(--type-second-line)';

/** The height of a card in pixels, before it is drawn. */
export function cardHeight(
  { title, status, subtitle, fields, text, url }: AppCard,
  measure: Pick<TextMeasure, 'measureText'>,
): number {
  const small = (words: string, width = TEXT_WIDTH) =>
    Math.max(LINE, measure.measureText(words, width, SMALL_FONT));
  const titleWidth = TEXT_WIDTH - (status ? STATUS_FRAME + STATUS_LETTER * status.label.length : 0);
  const sections = [
    title || status ? Math.max(TITLE, measure.measureText(title ?? '', titleWidth, 'var(--type-strong)')) : 0,
    subtitle ? small(subtitle) : 0,
    fields.reduce(
      (sum, { label, value }) =>
        sum + Math.max(small(label, FIELD_LABEL_WIDTH), small(value, FIELD_VALUE_WIDTH)) + FIELD_GAP,
      -FIELD_GAP,
    ),
    text ? MARGIN + small(text) : 0,
    url ? MARGIN + LINE : 0,
  ].filter((height) => height > 0);
  return sections.reduce((sum, height) => sum + height + SECTION_GAP, FRAME - SECTION_GAP);
}
