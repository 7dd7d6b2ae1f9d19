import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';
import { Thread } from '@client/ui-kit/icons';

import { findChatMembership } from '../../state/conversation/chat-permissions';
import { isZibDM } from '../../state/conversation/conversation-signals';
import { HalvioDataState } from '../../state/halvio-data-state';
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
        // Whoever only looks at a channel can't read its threads.
        isShown: (channel) =>
          !isZibDM(channel, inject(HalvioDataState).zibUserId()) &&
          findChatMembership(channel, inject(AuthFacade).currentUserId()) !== undefined,
        hasNews: ({ id }) => {
          const { messages = 0, mentions = 0 } = inject(HalvioDataState).childUnreadsMap().get(id) ?? {};
          return messages + mentions > 0;
        },
      },
    },
  ],
};
