/*
 * Checks the wording of calendar cards: time ranges, reminder headers, change summaries, guest
 * lines and agenda headers, and then how malformed message blocks are read. The tables pair an
 * expected text with an event and a reference day. Events are built from local dates and the
 * current day or time is passed in, so the results don't hang on the real date or the machine's
 * time zone.
 */
import { MessageBlockType } from '@common/protocol/chat-enums';

import { CalendarEvent, CalendarEventBlock, agendaBlocksOf, eventBlocksOf } from './calendar-blocks';
import {
  buildGuestsLine,
  formatAgendaHeader,
  formatEventHeader,
  formatKindHeader,
  getEventChanges,
  guestsLineToText,
} from './calendar-texts';
import { formatTimeRange, parseLocalDate } from './calendar-times';

/**
 * Midnight of 3 January 2026 serves as "today": the 4th is tomorrow and the 5th a Monday.
 */
const SATURDAY = new Date(2026, 0, 3);

/** A time of January 2026 in the person's own time zone. */
const at = (day: number, hours = 0, minutes = 0, seconds = 0) =>
  new Date(2026, 0, day, hours, minutes, seconds);
/**
 * The ISO text is in UTC, but it names the same instant, so reading it back gives the local hours
 * that `at` was called with.
 */
const timed = (start: Date, end: Date): CalendarEvent => ({
  isAllDay: false,
  start: start.toISOString(),
  end: end.toISOString(),
  guests: [],
});
/**
 * The end date is exclusive: 2026-01-05 to 2026-01-07 covers Monday and Tuesday. Without one the
 * event takes a single day.
 */
const allDay = (startDate: string, endDate?: string): CalendarEvent => ({
  isAllDay: true,
  startDate,
  endDate,
  guests: [],
});

// AM and PM appear in a range on one day only if it crosses noon: 11 to 13 does, 12:00 to 12:30
// doesn't. Day 0 of January is 31 December 2025, which brings in the year. The end "soon" can't be
// parsed, so the start stands alone.
it.each<[string, CalendarEvent, Date | undefined, boolean?]>([
  ['9:00–10:30', timed(at(3, 9), at(3, 10, 30)), SATURDAY],
  ['11:00 AM–1:00 PM', timed(at(3, 11), at(3, 13)), SATURDAY],
  ['Today 9:00–10:30', timed(at(3, 9), at(3, 10, 30)), SATURDAY, true],
  ['Tomorrow 12:00–12:30', timed(at(4, 12), at(4, 12, 30)), SATURDAY],
  ['Jan 14 9:00–9:30', timed(at(14, 9), at(14, 9, 30)), SATURDAY],
  ['Dec 31, 2025 9:00–9:30', timed(at(0, 9), at(0, 9, 30)), SATURDAY],
  ['11:00 PM–Tomorrow 1:00 AM', timed(at(3, 23), at(4, 1)), SATURDAY],
  ['Sat 11:00 PM–Sun 1:00 AM', timed(at(3, 23), at(4, 1)), undefined],
  ['9:00 AM', { ...timed(at(3, 9), at(3, 10)), end: 'soon' }, SATURDAY],
  ['', { isAllDay: false, guests: [] }, SATURDAY],
  ['All day', allDay('2026-01-03'), SATURDAY],
  ['Mon all day', allDay('2026-01-05', '2026-01-06'), SATURDAY],
  ['Mon–Tue all day', allDay('2026-01-05', '2026-01-07'), SATURDAY],
  ['Today–Tomorrow all day', allDay('2026-01-03', '2026-01-05'), SATURDAY],
  ['All day', allDay('2026-01-05', '2026-01-07'), undefined],
])('the time "%s"', (text, event, today, namesToday) => {
  expect(formatTimeRange(event, today, namesToday)).toBe(text);
});

// A minute that has begun counts: at 9:00:59 there are 59 minutes and 1 second left, which become
// 60 and read "1h". The moment of the start already counts as started and that of the end as
// ended. 31 February and month 13 are no dates, so the header stays empty.
it.each<[string, CalendarEvent, Date]>([
  ['1h until this event', timed(at(3, 10), at(3, 11)), at(3, 9, 0, 59)],
  ['1m until this event', timed(at(3, 10), at(3, 11)), at(3, 9, 59, 30)],
  ['1h 5m until this event', timed(at(3, 10), at(3, 11)), at(3, 8, 55)],
  ['Started 10:00 AM · ends tomorrow 1:00 AM', timed(at(3, 10), at(4, 1)), at(3, 10)],
  ['Ended 11:00 AM', timed(at(3, 10), at(3, 11)), at(3, 11)],
  ['Starts monday', allDay('2026-01-05'), at(3, 9)],
  ['All day today', allDay('2026-01-03'), at(3, 9)],
  ['', allDay('2026-02-31'), at(3, 9)],
  ['', allDay('2026-13-05'), at(3, 9)],
])('a reminder says "%s"', (text, event, now) => {
  expect(formatEventHeader(event, now, SATURDAY)).toBe(text);
});

it('says what has changed, and for how many events', () => {
  const event = { ...timed(at(5, 9), at(5, 10)), title: 'Plan', location: 'Room 7' };
  // Lays the old values over the event, so whatever a call names differs from the present state.
  // An explicit `undefined` overrides too and stands for a field that was empty before.
  const changesFrom = (previous: Partial<CalendarEvent>, kind: CalendarEventBlock['kind'] = 'Updated') =>
    formatKindHeader(
      kind,
      getEventChanges({ kind, event, previous: { ...event, ...previous }, affectedCount: 4 }),
      4,
    );
  // A cancellation names no changes even if the title differs, and a count of 1 is left out.
  expect([
    changesFrom({ title: 'Old plan', location: 'Room 4' }),
    changesFrom({ title: 'Old plan', location: undefined, end: at(5, 11).toISOString() }),
    changesFrom({ title: 'Old plan' }, 'Canceled'),
    formatKindHeader('Updated', [], 1),
  ]).toEqual([
    'Event updated · Title and location changed · 4 events in the next 30 days',
    'Event updated · Title, time and location changed · 4 events in the next 30 days',
    'Event canceled · 4 events in the next 30 days',
    'Event updated',
  ]);
});

it('names three guests and counts the others', () => {
  const guests = [
    { name: 'Ann', email: 'ann+x@a.example', isOrganizer: true },
    ...['b', 'c', 'd', 'e'].map((name) => ({ email: `${name}@a.example`, isOrganizer: false })),
  ];
  // Five guests are listed but 12 are invited, so after three names 12 − 3 = 9 remain.
  const line = buildGuestsLine(guests, 12);
  expect(line && guestsLineToText(line)).toBe('Guests: Ann (organizer), b@a.example, c@a.example & 9 more');
  // The plus sign has to be escaped in the address, while the @ stays as it is.
  expect(line?.guests[0]?.link).toBe('mailto:ann%2Bx@a.example');
});

it('names the day of an agenda', () => {
  const date = parseLocalDate('2026-01-05') as Date;
  // Monday is two days after Saturday, too far for "Today" or "Tomorrow", so the weekday is
  // written out.
  expect(formatAgendaHeader(date, 1, SATURDAY)).toEqual({
    dayLabel: 'Monday',
    rest: '1 event · Monday 5 January',
  });
});

it('shows what a broken block has, and no link that leads elsewhere than to the web', () => {
  const body = [
    {
      type: MessageBlockType.CalendarEventBlock,
      event: { title: 7, url: 'javascript:alert(1)', guests: {} },
    },
    { type: MessageBlockType.CalendarEventBlock, kind: 'Party', event: null, previous: 'x' },
    { type: MessageBlockType.CalendarAgendaBlock, events: [null, { title: ' Plan ' }], moreCount: -1 },
  ];
  // A missing kind and an unknown one both fall back to "Reminder"; the numeric title and the
  // script link are dropped.
  expect(eventBlocksOf({ body }).map(({ kind, event }) => [kind, event.title, event.url])).toEqual([
    ['Reminder', undefined, undefined],
    ['Reminder', undefined, undefined],
  ]);
  const [agenda] = agendaBlocksOf({ body });
  // The null entry remains as an event without a title, " Plan " is trimmed and the negative count
  // becomes 0.
  expect([agenda?.events.map(({ title }) => title), agenda?.moreCount]).toEqual([[undefined, 'Plan'], 0]);
});
