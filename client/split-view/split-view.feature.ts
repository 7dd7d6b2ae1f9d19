import { inject } from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { SplitChannelFacade } from '@client/chat/screen-state/split-channel.facade';
import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';
import '@client/shell/shell-places';
import { SplitView_Outline } from '@client/ui-kit/icons';

/** A second chat beside the one that the address names. */
export const splitView: Feature = {
  sidePanels: [
    {
      order: 50,
      id: 'split-channel',
      name: 'Split View',
      width: 480,
      minWidth: 420,
      isVisible: () => inject(SplitChannelFacade).isVisible(),
      load: () =>
        importAgain(() => import('./split-channel-sidebar.component')).then(
          (m) => m.SplitChannelSidebarComponent,
        ),
    },
  ],
  chatCommands: [
    {
      order: 20,
      name: 'Open in Split View',
      icon: SplitView_Outline,
      isShown: ({ id }) => id !== inject(HalvioDataState).currentChannelId(),
      run: ({ id }) => inject(SplitChannelFacade).setChannel(id),
    },
  ],
};
