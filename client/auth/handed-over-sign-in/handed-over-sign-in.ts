import { computed, effect, inject, signal } from '@angular/core';

import { DesktopAuthInfo, ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';

import { AUTHENTICATION_FAILED } from '../authentication-failed';

/**
 * A sign-in that the browser has made for the desktop app. If the app has asked for it, it is taken over at
 * once. Anybody can send such a link, so an unexpected one waits until the person agrees.
 */
export class HandedOverSignIn {
  private readonly desktop = inject(ElectronServiceBus);
  private readonly auth = inject(StytchAuthService);

  readonly unexpected = computed(() => {
    const signIn = this.desktop.authInfo();
    return signIn && !signIn.isExpected ? signIn : undefined;
  });
  /** True from the moment when the sign-in is taken over, and false again if that fails. */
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
