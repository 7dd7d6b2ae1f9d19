import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';
import { Pin_Outline } from '@client/ui-kit/icons';

import '../conversation/panels/panel';
import { isMember } from '../screen-state/conversation/is-member';

/** What people have pinned in a conversation, in a panel beside it. */
export const pins: Feature = {
  panels: [
    {
      order: 20,
      path: 'pinned',
      load: () =>
        importAgain(() => import('./pinned-messages.component')).then((m) => m.PinnedMessagesComponent),
      button: { name: 'Pinned Messages', icon: Pin_Outline, isShown: isMember },
    },
  ],
};
