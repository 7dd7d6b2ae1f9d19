import { Injector, inject } from '@angular/core';

import { Feature } from '@client/core/features/features';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { importAgain } from '@client/core/utils/async/import-again';
import '@client/shell/shell-places';
import { CallRoom_Duotone } from '@client/ui-kit/icons';

import { CallRoomsPanel } from './call-rooms-panel';

const flags = [FeatureFlag.EnableCalls, FeatureFlag.EnableCallRooms];

/** Rooms for calls, which people enter by a link that stays the same. */
export const callRooms: Feature = {
  addressOrders: [
    {
      order: 10,
      parameter: 'callRoom',
      run: async (roomId) => {
        const injector = inject(Injector);
        const { RoomLink } = await importAgain(() => import('./links/room-link'));
        await injector.get(RoomLink).follow(roomId);
      },
    },
  ],
  sidePanels: [
    {
      order: 40,
      flags,
      id: 'call-rooms',
      name: 'Call Rooms',
      width: 380,
      minWidth: 340,
      isVisible: () => inject(CallRoomsPanel).panel.isOpen(),
      load: () =>
        importAgain(() => import('./panel/call-rooms-panel.component')).then(
          (m) => m.CallRoomsPanelComponent,
        ),
      button: { icon: CallRoom_Duotone, run: () => inject(CallRoomsPanel).panel.toggle() },
    },
  ],
};
