/*
 * Registers app cards as a message part whose presence, height and plain text all come from the
 * same reading of the message, while the component is loaded on demand.
 */
import { inject } from '@angular/core';

import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';

import { TextMeasure } from '../conversation/list/rows/text-measure';
import '../conversation/message/content/message-part';
import { appCardsOf } from './app-card';
import { cardHeight } from './card-height';

/** Cards of apps in messages. */
export const appCards: Feature = {
  messageParts: [
    {
      order: 50,
      isIn: (message) => appCardsOf(message).length > 0,
      load: () => importAgain(() => import('./app-cards.component')).then((m) => m.AppCardsComponent),
      height: (message) => {
        // The caller has to run this in an injection context, or inject() throws.
        const measure = inject(TextMeasure);
        return appCardsOf(message).reduce((sum, card) => sum + cardHeight(card, measure), 0);
      },
      // A card titled "Build" with the subtitle "main" gives just "Build".
      text: (message) =>
        appCardsOf(message)
          .map(({ title, subtitle, text }) => title || subtitle || text)
          .filter(Boolean)
          .join(', '),
    },
  ],
};
