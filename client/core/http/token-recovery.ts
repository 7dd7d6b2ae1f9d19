import { Service, inject } from '@angular/core';

import { EmbeddedPage } from '../environment/embedded-page';
import { LoggerService } from '../logging/logger.service';
import { SessionRefresh } from '../session/session-refresh';
import { SessionStore } from '../session/session-store';
import { SignOut } from '../session/sign-out';
import { Sender, Senders } from './senders';

/** A token that is refused within this time after its renewal means that the session is over. */
const RECENT_REFRESH_WINDOW_MS = 5000;

/** Decides what follows when the service refuses a session token: another try, or the end of the session. */
@Service()
export class TokenRecovery {
  private readonly store = inject(SessionStore);
  private readonly refresh = inject(SessionRefresh);
  private readonly signOut = inject(SignOut);
  private readonly senders = inject(Senders);
  private readonly logger = inject(LoggerService);
  private readonly isEmbedded = inject(EmbeddedPage);

  /** The renewal that all requests share that are refused at the same time. */
  private sharedTokenRefresh: Promise<void> | undefined;
  private lastTokenRefreshAt = 0;

  /**
   * The token with which the request is repeated; nothing if its failure is final. A request never goes out
   * with the token of somebody else or for another org.
   */
  async tokenInPlaceOf(
    refused: string | undefined,
    sender: Sender,
    url: string,
  ): Promise<string | undefined> {
    const current = this.store.sessionToken();
    const isTheirs = this.senders.isSignedIn(sender);
    // These requests had the refused token in their body, so whoever sent them handles the refusal.
    if (!current || !isTheirs || /(refreshTokens|sessions)\/exchange/.test(url)) {
      return undefined;
    }
    if (current !== refused) {
      // The token has been renewed while the request was under way.
      return current;
    }
    // An expired token is renewed there as well, for instance after the computer has slept.
    if (this.isEmbedded && !this.store.isTokenExpired()) {
      this.logger.warn('401 response on embed route - setting embed auth error flag.');
      this.store.hold({ embedAuthError: true });
      return undefined;
    }
    if (Date.now() - this.lastTokenRefreshAt < RECENT_REFRESH_WINDOW_MS) {
      return this.giveUp(refused, 'Recently refreshed token but still got 401, logging out.');
    }
    this.logger.warn('Got 401, attempting token refresh before logout.');
    await (this.sharedTokenRefresh ??= this.renew(refused));
    const renewed = this.store.sessionToken();
    if (renewed !== refused) {
      return this.senders.isSignedIn(sender) ? renewed : undefined;
    }
    // If only the network failed, the refresh token is still there, and the session keeps trying by itself.
    return this.store.refreshToken() ? undefined : this.giveUp(refused, 'Token refresh failed, logging out.');
  }

  /** Ends the session, unless it has a newer token than the refused one. */
  giveUp(refused: string | undefined, reason: string): undefined {
    if (refused === this.store.sessionToken()) {
      this.logger.warn(reason);
      this.signOut.expire();
    }
  }

  private async renew(refused: string): Promise<void> {
    if (await this.refresh.ensureValidToken(refused)) {
      this.lastTokenRefreshAt = Date.now();
    }
    this.sharedTokenRefresh = undefined;
  }
}
