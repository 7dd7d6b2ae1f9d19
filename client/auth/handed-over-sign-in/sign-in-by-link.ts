import { Location } from '@angular/common';
import { inject, signal } from '@angular/core';

import { WindowToken } from '@client/core/environment/window-token';
import { SessionStore } from '@client/core/session/session-store';

/**
 * Asks on a page whose address can sign somebody in, before it does so. Until the person agrees, the session of
 * this browser stays as it is. The page shows `halvio-sign-in-by-link` while `isAsking`.
 *
 * ```ts
 * await this.signIn.agreed(BegunSignIn.take());
 * ```
 */
export class SignInByLink {
  private readonly window = inject(WindowToken);

  /** The address of whoever is signed in in this browser. */
  readonly signedInAs = inject(SessionStore).signedInMember()?.email_address;
  readonly isAsking = signal(false);

  private goOn: () => void = () => undefined;

  /**
   * Resolves as soon as the page may use its token; never, if the person doesn't want that. Links from mails
   * are expected unless they would replace somebody's session.
   */
  async agreed(isExpected = !this.signedInAs): Promise<void> {
    if (!isExpected) {
      await new Promise<void>((resolve) => {
        this.goOn = resolve;
        this.isAsking.set(true);
      });
      this.isAsking.set(false);
    }
  }

  accept(): void {
    this.goOn();
  }

  /** Goes back to the browser's own session. That is only in the storage, so the page has to load anew. */
  refuse(): void {
    this.window.location.assign(this.window.document.baseURI);
  }
}

/** Takes secrets out of the address and the history, where others could read them later. */
export function hideFromAddress(location: Location, ...names: readonly string[]): void {
  const [path = '', query] = location.path().split('?');
  const left = new URLSearchParams(query);
  names.forEach((name) => left.delete(name));
  location.replaceState(path, left.toString(), location.getState());
}
