import { signal } from '@angular/core';

import { EnclosureKind } from '@client/chat/composer/enclosures/enclosure-kind';
import { Feature } from '@client/core/features/features';
import { Emoji_Outline, Reply_Fill } from '@client/ui-kit/icons';

/** Whether the stamps are dry. "Wet" ones can't be sent yet. */
export const areDry = signal(true);

const stamp = (order: number, name: string, picture: string): EnclosureKind<string> => ({
  order,
  kind: name,
  tool: {
    name,
    icon: order === 10 ? Emoji_Outline : Reply_Fill,
    run: (draft) => draft.enclose({ kind: name, content: picture }),
  },
  load: () => import('./stamp.component').then((m) => m.StampComponent),
  nameOf: () => name,
  isReady: () => areDry(),
  partsOf: () => ({}),
});

/** A made-up enclosure that shows how composers display them. */
export const stamps: Feature = { enclosures: [stamp(10, 'Fox stamp', '🦊'), stamp(20, 'Owl stamp', '🦉')] };
