import { Service, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { CallRoom } from '@common/protocol/call-room-records';

const loadDialog = () =>
  importAgain(() => import('./call-room-dialog.component')).then((m) => m.CallRoomDialog);

/** Opens the dialog of a room. */
@Service()
export class CallRoomDialogs {
  private readonly dialogs = inject(LoadedDialogs);

  constructor() {
    this.dialogs.prepare(loadDialog);
  }

  /** Without a room it creates one. */
  open(room?: CallRoom): void {
    void this.dialogs.ask(loadDialog, { width: '520px', data: { room } });
  }
}
