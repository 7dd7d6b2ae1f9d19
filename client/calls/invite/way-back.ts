import { Service, inject } from '@angular/core';
import { debounceTime, filter, first, scan } from 'rxjs';

import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { CallsApi } from '../api/calls-api';
import { Call } from '../port/call-port';

const KEY = 'invited-call';

/**
 * Shows the card of an invitation again when a person has lost the line or reloaded the page. They needn't be in the
 * chat of the call, so nothing else would lead them back.
 */
@Service()
export class WayBack {
  private readonly chats = inject(HalvioFacade);
  private readonly api = inject(CallsApi);

  /** Called when the person has come into the call by an invitation. */
  keep(call: Call, invitedBy = ''): void {
    BrowserStorageService.setSessionStorageItem(KEY, `${call.id} ${invitedBy}`);
    call.state.connection$
      .pipe(
        filter((state) => state === 'lost' || state === 'left'),
        // A lost call is also left afterwards, but stays a lost one.
        scan((isLost, state) => isLost || state === 'lost', false),
        // Waits a moment: a page that is being reloaded leaves the call, too, but must not forget the way back.
        debounceTime(0),
        first(),
      )
      .subscribe((isLost) => {
        this.forget();
        // A person whose session couldn't come back in time has lost the line as well.
        if (isLost && (!call.ending || call.ending === 'late')) {
          void this.chats.showInvitedCallRinger(call.id, invitedBy);
        }
      });
  }

  /** Call this when the page starts. */
  async offerAfterReload(): Promise<void> {
    const [callId, invitedBy] = (BrowserStorageService.getSessionStorageItem(KEY) ?? '').split(' ');
    this.forget();
    if (callId) {
      try {
        await this.api.getCallTokenById(callId);
        await this.chats.showInvitedCallRinger(callId, invitedBy);
      } catch {
        // The call is over, or the person may not be in it any more.
      }
    }
  }

  private forget(): void {
    BrowserStorageService.removeSessionStorageItem(KEY);
  }
}
