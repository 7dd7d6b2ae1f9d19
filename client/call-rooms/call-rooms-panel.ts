import { Service } from '@angular/core';

import { RightPanel } from '@client/core/shell-state/right-panel';

/** Whether the call rooms are open at the right of the shell. */
@Service()
export class CallRoomsPanel {
  readonly panel = new RightPanel('call-rooms', 'call-rooms-panel-visible');
}
