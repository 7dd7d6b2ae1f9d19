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
/** The room beside an event's text, and the room that the link to join takes of it, in pixels. */
const TEXT_INSET = 26;
const JOIN_LINK = 72;

const ROW = 40;
const NARROW_ROW = 60;

/** Below this width, what stands side by side in a message gets lines of its own. */
const NARROW = 480;
const NARROW_GAP = 8;

/** The height of an event's card in pixels, before it is drawn. */
export function eventHeight(
  block: CalendarEventBlock,
  width: number,
  measureText: (text: string, width: number) => number,
): number {
  const { event, previous } = block;
  const changes = getEventChanges(block);
  const wasElsewhere = Boolean(previous?.location) && changes.includes('location');
  const isNarrow = width < NARROW;
  const textWidth = Math.min(width, MAX_WIDTH) - TEXT_INSET - (event.conference && !isNarrow ? JOIN_LINK : 0);
  const guests = buildGuestsLine(event.guests, event.guestCount);
  const lines = [
    LINE,
    isNarrow ? LINE + (changes.includes('time') ? LINE : 0) : 0,
    event.location || wasElsewhere ? LINE : 0,
    event.description ? LINE : 0,
    guests ? Math.max(LINE, measureText(guestsLineToText(guests), textWidth)) : 0,
  ].filter(Boolean);
  const body = lines.reduce((sum, line) => sum + line + LINE_GAP, -LINE_GAP);
  const withJoin = isNarrow ? body + NARROW_GAP + JOIN_HEIGHT : Math.max(JOIN_HEIGHT, body);
  const hasHeader = block.kind !== 'Reminder' || getEventBounds(event) !== undefined;
  return MARGIN + (hasHeader ? HEADER : 0) + BORDER + PADDING + (event.conference ? withJoin : body);
}

/** The height of a day's list in pixels, before it is drawn. */
export function agendaHeight({ date, events, moreCount }: CalendarAgendaBlock, width: number): number {
  const isDated = parseLocalDate(date) !== undefined;
  const hasLastRow = events.length === 0 || (isDated && moreCount > 0);
  const rows = events.length * (width < NARROW ? NARROW_ROW : ROW) + (hasLastRow ? ROW : 0);
  return MARGIN + (isDated ? HEADER : 0) + BORDER + rows;
}
