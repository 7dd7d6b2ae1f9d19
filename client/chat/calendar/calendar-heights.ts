import { CalendarAgendaBlock, CalendarEventBlock } from './calendar-blocks';
import { buildGuestsLine, getEventChanges, guestsLineToText } from './calendar-texts';
import { getEventBounds, parseLocalDate } from './calendar-times';

const MARGIN = 8;
const HEADER = 24;
const BORDER = 2;
const MAX_WIDTH = 740;

const PADDING = 16;
const LINE = 20;
const LINE_GAP = 4;
const JOIN_HEIGHT = 24;
/** What the text of an event can't use of the card's width, and what the way to join takes of it. */
const TEXT_INSET = 26;
const JOIN_LINK = 72;

const ROW = 40;

/** The height of an event's card in pixels, before it is drawn. */
export function eventHeight(
  block: CalendarEventBlock,
  width: number,
  measureText: (text: string, width: number) => number,
): number {
  const { event, previous } = block;
  const wasElsewhere = Boolean(previous?.location) && getEventChanges(block).includes('location');
  const textWidth = Math.min(width, MAX_WIDTH) - TEXT_INSET - (event.conference ? JOIN_LINK : 0);
  const guests = buildGuestsLine(event.guests, event.guestCount);
  const lines = [
    LINE,
    event.location || wasElsewhere ? LINE : 0,
    event.description ? LINE : 0,
    guests ? Math.max(LINE, measureText(guestsLineToText(guests), textWidth)) : 0,
  ].filter(Boolean);
  const body = lines.reduce((sum, line) => sum + line + LINE_GAP, -LINE_GAP);
  const hasHeader = block.kind !== 'Reminder' || getEventBounds(event) !== undefined;
  return (
    MARGIN + (hasHeader ? HEADER : 0) + BORDER + PADDING + Math.max(event.conference ? JOIN_HEIGHT : 0, body)
  );
}

/** The height of a day's list in pixels, before it is drawn. */
export function agendaHeight({ date, events, moreCount }: CalendarAgendaBlock): number {
  const isDated = parseLocalDate(date) !== undefined;
  const rows = events.length + (isDated && moreCount > 0 ? 1 : 0);
  return MARGIN + (isDated ? HEADER : 0) + BORDER + ROW * Math.max(1, rows);
}
