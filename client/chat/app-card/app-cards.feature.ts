import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';

import '../conversation/message/content/message-part';
import { AppCard, appCardsOf } from './app-card';

const FRAME = 34;
const LINE = 24;
const LETTERS_IN_LINE = 52;

/** The lines of a card stand below each other; only its text can take several. */
function heightOf({ title, subtitle, fields = [], text = '', url }: AppCard): number {
  const lines = [title, subtitle, ...fields, url].filter(Boolean).length;
  return FRAME + LINE * (lines + Math.ceil(text.length / LETTERS_IN_LINE));
}

/** Cards of apps in messages. */
export const appCards: Feature = {
  messageParts: [
    {
      order: 50,
      isIn: (message) => appCardsOf(message).length > 0,
      load: () => importAgain(() => import('./app-cards.component')).then((m) => m.AppCardsComponent),
      height: (message) => appCardsOf(message).reduce((sum, card) => sum + heightOf(card), 0),
      text: (message) =>
        appCardsOf(message)
          .map(({ title, subtitle, text }) => title || subtitle || text)
          .filter(Boolean)
          .join(', '),
    },
  ],
};
