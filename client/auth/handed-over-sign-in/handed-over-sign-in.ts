import { computed, effect, inject, signal } from '@angular/core';

import { DesktopAuthInfo, ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';

import { AUTHENTICATION_FAILED } from '../authentication-failed';

/**
 * What the browser has signed in for the desktop app. A page takes it over at once when the app has asked for it;
 * anybody can send such a link, so any other waits for the person's word.
 */
export class HandedOverSignIn {
  private readonly desktop = inject(ElectronServiceBus);
  private readonly auth = inject(StytchAuthService);

  readonly unexpected = computed(() => {
    const signIn = this.desktop.authInfo();
    return signIn && !signIn.isExpected ? signIn : undefined;
  });
  /** From the moment in which it is taken; not after it has failed. */
  readonly isTaken = signal(false);
  readonly error = signal('');

  constructor() {
    effect((onCleanup) => {
      const signIn = this.desktop.authInfo();
      if (signIn?.isExpected) {
        const timer = setTimeout(() => void this.take(signIn));
        onCleanup(() => clearTimeout(timer));
      }
    });
  }

  async take({ refreshToken, token, trustedLogins }: DesktopAuthInfo): Promise<void> {
    this.isTaken.set(true);
    this.error.set('');
    try {
      await this.auth.initElectronSession(refreshToken, token, trustedLogins);
    } catch (error) {
      this.isTaken.set(false);
      this.error.set((error as Error).message || AUTHENTICATION_FAILED);
    } finally {
      this.desktop.clearAuthInfo();
    }
  }

  dismiss(): void {
    this.desktop.clearAuthInfo();
  }
}
