import { inject } from '@angular/core';

import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';
import { Thread } from '@client/ui-kit/icons';

import { isZibDM } from '../../screen-state/conversation/conversation-signals';
import { isMember } from '../../screen-state/conversation/is-member';
import { HalvioDataState } from '../../screen-state/halvio-data-state';
import '../panels/panel';

/** The threads of a conversation beside it. */
export const threads: Feature = {
  panels: [
    {
      order: 40,
      path: 'threads',
      load: () => importAgain(() => import('./threads.component')).then((m) => m.ThreadsComponent),
      button: {
        name: 'Threads',
        icon: Thread,
        isShown: (channel) => isMember(channel) && !isZibDM(channel, inject(HalvioDataState).zibUserId()),
        hasNews: ({ id }) => {
          const { messages = 0, mentions = 0 } = inject(HalvioDataState).childUnreadsMap().get(id) ?? {};
          return messages + mentions > 0;
        },
      },
    },
  ],
};
