/*
 * Registers calendar blocks as a message part, which is present only if the message has an
 * integration id. Height and text are worked out from the same blocks that the component draws, so
 * neither has to wait for the component to load.
 */
import { inject } from '@angular/core';

import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';

import { TextMeasure } from '../conversation/list/rows/text-measure';
import '../conversation/message/content/message-part';
import { agendaBlocksOf, eventBlocksOf, hasCalendarBlocks } from './calendar-blocks';
import { agendaHeight, eventHeight } from './calendar-heights';

/** Invitations, reminders and lists of the day that calendar apps send. */
export const calendarCards: Feature = {
  messageParts: [
    {
      order: 55,
      isIn: hasCalendarBlocks,
      standsForText: true,
      load: () =>
        importAgain(() => import('./calendar-cards.component')).then((m) => m.CalendarCardsComponent),
      height: (message, width) => {
        const measure = inject(TextMeasure);
        // Each height already includes the card's own margin, so a plain sum is enough.
        const heights = [
          ...eventBlocksOf(message).map((block) =>
            eventHeight(block, width, (text, room) => measure.measureText(text, room)),
          ),
          ...agendaBlocksOf(message).map((block) => agendaHeight(block, width)),
        ];
        return heights.reduce((sum, height) => sum + height, 0);
      },
      // Untitled events are skipped here instead of getting the placeholder: "Standup", an
      // untitled one and "Lunch" give "Standup, Lunch".
      text: (message) =>
        [
          ...eventBlocksOf(message).map(({ event }) => event.title),
          ...agendaBlocksOf(message).flatMap(({ events }) => events.map(({ title }) => title)),
        ]
          .filter(Boolean)
          .join(', '),
    },
  ],
};
