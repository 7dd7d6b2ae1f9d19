import { ForeignRecord } from '@client/core/utils/foreign-record';
import { UrlUtils } from '@client/core/utils/web/url-utils';
import { MessageBlockType } from '@common/protocol/chat-enums';
import { ChatMessage, MessageBlock } from '@common/protocol/chat-records';

export interface CalendarGuest {
  readonly name?: string;
  readonly email?: string;
  readonly isOrganizer: boolean;
}

/** An event as a calendar app reports it. Links are left out unless they lead to the web. */
export interface CalendarEvent {
  readonly title?: string;
  readonly url?: string;
  readonly isAllDay: boolean;
  /** Times of an event that doesn't take whole days. */
  readonly start?: string;
  readonly end?: string;
  /** Days as "2026-01-05". The event ends before its `endDate`. */
  readonly startDate?: string;
  readonly endDate?: string;
  readonly location?: string;
  readonly description?: string;
  readonly conference?: { readonly url: string; readonly label?: string; readonly provider?: string };
  readonly guests: readonly CalendarGuest[];
  /** May be more than there are in the list. */
  readonly guestCount?: number;
  readonly rsvp?: string;
}

const KINDS = ['Reminder', 'Invited', 'Updated', 'Canceled'] as const;
export type CalendarEventKind = (typeof KINDS)[number];

/** One event: an invitation, a change, or a reminder. */
export interface CalendarEventBlock {
  readonly kind: CalendarEventKind;
  readonly event: CalendarEvent;
  /** The event before it was changed. */
  readonly previous?: CalendarEvent;
  /** How many events of a series the change concerns. */
  readonly affectedCount: number;
}

/** The events of one day. */
export interface CalendarAgendaBlock {
  readonly date?: string;
  readonly events: readonly CalendarEvent[];
  /** Events of the day that aren't listed. */
  readonly moreCount: number;
  readonly provider?: string;
}

type Body = Pick<ChatMessage, 'body'>;

export const eventBlocksOf = ({ body }: Body): readonly CalendarEventBlock[] =>
  body.filter(({ type }) => type === MessageBlockType.CalendarEventBlock).map(readEventBlock);

export const agendaBlocksOf = ({ body }: Body): readonly CalendarAgendaBlock[] =>
  body.filter(({ type }) => type === MessageBlockType.CalendarAgendaBlock).map(readAgendaBlock);

/** Whether the message shows something of a calendar, which only apps send. */
export const hasCalendarBlocks = ({ body, integrationId }: Body & Pick<ChatMessage, 'integrationId'>) =>
  Boolean(integrationId) &&
  body.some(
    ({ type }) =>
      type === MessageBlockType.CalendarEventBlock || type === MessageBlockType.CalendarAgendaBlock,
  );

function readEventBlock(block: MessageBlock): CalendarEventBlock {
  const fields = new ForeignRecord(block);
  return {
    kind: KINDS.find((kind) => kind === fields.text('kind')) ?? 'Reminder',
    event: readEvent(fields.record('event')),
    ...(fields.has('previous') && { previous: readEvent(fields.record('previous')) }),
    affectedCount: fields.record('recurrence').number('affectedCount') ?? 0,
  };
}

function readAgendaBlock(block: MessageBlock): CalendarAgendaBlock {
  const fields = new ForeignRecord(block);
  return {
    date: fields.text('date'),
    events: fields.records('events').map(readEvent),
    moreCount: Math.max(0, fields.number('moreCount') ?? 0),
    provider: fields.text('provider'),
  };
}

function readEvent(fields: ForeignRecord): CalendarEvent {
  const conference = fields.record('conference');
  const conferenceUrl = UrlUtils.toSafeExternalUrl(conference.text('url'));
  return {
    title: fields.text('title'),
    url: UrlUtils.toSafeExternalUrl(fields.text('url')),
    isAllDay: fields.isTrue('isAllDay'),
    start: fields.text('start'),
    end: fields.text('end'),
    startDate: fields.text('startDate'),
    endDate: fields.text('endDate'),
    location: fields.text('location'),
    description: fields.text('description'),
    ...(conferenceUrl && {
      conference: {
        url: conferenceUrl,
        label: conference.text('label'),
        provider: conference.text('provider'),
      },
    }),
    guests: fields.records('guests').map((guest) => ({
      name: guest.text('name'),
      email: guest.text('email'),
      isOrganizer: guest.isTrue('isOrganizer'),
    })),
    guestCount: fields.number('guestCount'),
    rsvp: fields.text('rsvp'),
  };
}
