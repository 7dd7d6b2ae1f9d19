import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';

import '../conversation/panels/panel';

/** The members of a conversation beside it. The count in its header leads there. */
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
