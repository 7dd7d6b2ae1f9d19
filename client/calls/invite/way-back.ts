import { Service, inject } from '@angular/core';
import { debounceTime, filter, first, scan } from 'rxjs';

import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { CallsApi } from '../api/calls-api';
import { Call } from '../port/call-port';

const KEY = 'invited-call';

/**
 * Shows the card of an invitation again to whoever has lost the line or reloaded the page: they needn't be in the chat
 * of the call, so that nothing else would lead them back.
 */
@Service()
export class WayBack {
  private readonly chats = inject(HalvioFacade);
  private readonly api = inject(CallsApi);

  /** The person has come into the call by an invitation. */
  keep(call: Call, invitedBy = ''): void {
    BrowserStorageService.setSessionStorageItem(KEY, `${call.id} ${invitedBy}`);
    call.state.connection$
      .pipe(
        filter((state) => state === 'lost' || state === 'left'),
        // A call that is lost is left as well.
        scan((isLost, state) => isLost || state === 'lost', false),
        // A page that is reloaded leaves the call, too, but doesn't live to forget it.
        debounceTime(0),
        first(),
      )
      .subscribe((isLost) => {
        this.forget();
        // Whoever comes back too late has lost the line as well.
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
