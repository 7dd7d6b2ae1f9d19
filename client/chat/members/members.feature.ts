import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';

import '../conversation/panels/panel';

/** The panel with the members of a conversation. The member count in the conversation's header opens it. */
export const members: Feature = {
  panels: [
    {
      order: 5,
      path: 'members',
      load: () =>
        importAgain(() => import('./panel/channel-members.component')).then((m) => m.ChannelMembersComponent),
    },
  ],
};
