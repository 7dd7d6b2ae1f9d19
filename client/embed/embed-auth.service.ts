import { Location } from '@angular/common';
import { Injector, Service, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { take } from 'rxjs';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { LoggerService } from '@client/core/logging/logger.service';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';
import { waitUntil } from '@client/core/utils/async/wait-until';
import { ThemeService } from '@client/ui-kit/theme/theme.service';
import { EmbedMessageType, InitializeMessage } from '@common/embed/embed-messages';

import { AUTH_ERROR, chatAddress, returnAddress } from './embed-addresses';
import { EmbedBroadcastChannel } from './embed-broadcast-channel';

const PROTOCOL_VERSION = '1.0.0';
/** The longest time for which a timer can run, since the sign-in takes as long as it takes. */
const NO_LIMIT_MS = 2 ** 31 - 1;

/**
 * Runs the client in a frame of another site, which keeps what the client stores, gives back the sign-in of the
 * last visit, and chooses theme and channel.
 */
@Service()
export class EmbedAuthService {
  private readonly channel = inject(EmbedBroadcastChannel);
  private readonly auth = inject(StytchAuthService);
  private readonly authFacade = inject(AuthFacade);
  /** Reads the theme from the fragment of the address when it is created. */
  private readonly theme = inject(ThemeService);
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  private readonly logger = inject(LoggerService);
  private readonly injector = inject(Injector);

  private readonly acceptedToken = signal<string | undefined>(undefined);
  private readonly hasShakenHands = signal(false);

  /** The session token that was handed over and accepted. */
  readonly token = this.acceptedToken.asReadonly();
  /** True once everything that the site has handed over at the start is applied. */
  readonly isHostHandshakeComplete = this.hasShakenHands.asReadonly();

  /** Called once, before the router looks at the address. */
  init(): void {
    const { pathname, search } = location;
    // The fragment was only meant for the theme.
    history.replaceState(history.state, '', pathname + search);
    this.channel.initialize$.pipe(take(1)).subscribe((message) => void this.initialize(message));
    this.channel.navigateToChannel$.subscribe(({ channelId }) => void this.openChannel(channelId));
    this.channel.setTheme$.subscribe(({ theme }) => this.setTheme(theme));
    this.channel.postToHost({ type: EmbedMessageType.Ready, version: PROTOCOL_VERSION });
  }

  /** Takes over the session of the site's last visit, or of the pop-up that has signed the person in. */
  async injectTokensIntoAuthService(sessionToken: string, refreshToken?: string): Promise<void> {
    if ((await this.auth.setExternalToken(sessionToken, refreshToken)) || (await this.isAcceptedLater())) {
      this.acceptedToken.set(this.auth.sessionToken() ?? sessionToken);
      this.authFacade.clearEmbedAuthError();
    } else {
      this.channel.postToHost({ type: EmbedMessageType.AuthRequired, reason: 'invalid' });
    }
  }

  /** Without a connection the answer of the service comes later. People needn't sign in again because of that. */
  private async isAcceptedLater(): Promise<boolean> {
    const { hasTriedToAuthenticate, sessionToken, mfaConfig } = this.auth;
    this.auth.initializeRefreshLoop();
    await waitUntil(() => hasTriedToAuthenticate() || !sessionToken(), NO_LIMIT_MS, this.injector);
    return Boolean(sessionToken()) && !mfaConfig();
  }

  private async initialize({ storage = {}, theme, channelId, embedMode }: InitializeMessage): Promise<void> {
    try {
      BrowserStorageService.hydrateFromHost(storage);
      this.setTheme(theme);
      const sessionToken = BrowserStorageService.getLocalStorageItem('stytch_token');
      if (sessionToken) {
        const refreshToken = BrowserStorageService.getLocalStorageItem('stytch_refresh_token');
        await this.injectTokensIntoAuthService(sessionToken, refreshToken ?? undefined);
      }
      // Before the end of the handshake, since whoever has to sign in returns to the address of that moment.
      if (channelId && embedMode !== 'full') {
        await this.openChannel(channelId);
      }
    } catch (error) {
      this.logger.error('[EmbedAuthService] Failed to apply what the site has handed over:', error);
    }
    this.hasShakenHands.set(true);
  }

  private setTheme(theme: string | undefined): void {
    if (theme) {
      this.theme.setTheme(theme);
    }
  }

  /** Shows a channel, or remembers it while the person still has to sign in. */
  private async openChannel(channelId: string): Promise<void> {
    const shown = this.location.path();
    const { queryParamMap } = this.router.parseUrl(shown);
    if (shown.startsWith(AUTH_ERROR)) {
      const returnUrl = chatAddress(returnAddress(queryParamMap.get('returnUrl')), channelId);
      await this.router.navigate([AUTH_ERROR], { queryParams: { returnUrl } });
    } else {
      await this.router.navigateByUrl(chatAddress(shown, channelId));
    }
  }
}
