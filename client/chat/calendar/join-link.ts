import { CalendarEvent } from './calendar-blocks';

/** Where the event takes place online. The product's own call rooms can't be entered from a card yet. */
export const joinLinkOf = ({ conference }: CalendarEvent) =>
  conference?.provider === 'halvio' ? undefined : conference;
