import { Service, effect, inject, untracked } from '@angular/core';

import { ElectronServiceBus } from '../desktop-bridge/electron-service-bus';
import { environment } from '../environment/environment';
import { WindowToken } from '../environment/window-token';
import { BrowserWindowService } from '../window/browser-window.service';

/** The addresses of the service and of the client's own pages, decided once when the page loads. */
@Service()
export class LocationConfigService {
  private readonly uri = inject(environment).uri;
  private readonly location = inject(WindowToken).location;
  private readonly browserWindow = inject(BrowserWindowService);
  private readonly desktop = inject(ElectronServiceBus);

  /** In the desktop app these two follow the switch between backends. */
  baseApiUrl = this.uri.apiBase;
  socketUrl = this.uri.webSocket;

  readonly appDownloadLocation: string;
  readonly documentationLocation = `${this.uri.publicSite}docs`;
  readonly stytchBaseApiUrl = this.uri.stytchApi;
  readonly electronProtocol = this.uri.electronProtocol;
  readonly isLocalhost = this.location.hostname === 'localhost';
  readonly prNumber = this.getPRNumber();

  readonly appBase: string;
  readonly registrationRedirectBase: string;
  readonly externalConnectionDiscoveryBase: string;
  readonly magicLinkAuthRedirectBase: string;
  readonly oauthAuthRedirectBase: string;
  readonly ssoAuthRedirectBase: string;
  readonly resetPasswordRedirectBase: string;
  readonly browserLoginBase: string;
  readonly browserExchangeSessionBase: string;
  readonly assetsLocation: string;
  readonly appHome: string;
  readonly callStandaloneBase: string;
  readonly callRoomBase: string;

  constructor() {
    const isDesktop = this.desktop.isElectronApp;
    const usesBlue = isDesktop ? this.desktop.targetsBlueApi() : this.isLocalhost || this.isBlue();
    this.target(usesBlue);
    this.appDownloadLocation = usesBlue && !isDesktop ? this.uri.blueAppDownload : this.uri.appDownload;
    if (isDesktop) {
      effect(() => {
        const targetsBlue = this.desktop.targetsBlueApi();
        untracked(() => this.target(targetsBlue));
      });
    }

    this.appBase = this.isLocalhost ? `http://localhost:${this.location.port}` : `${this.baseApiUrl}s`;
    this.registrationRedirectBase = `${this.appBase}/registration-authenticate`;
    this.externalConnectionDiscoveryBase = `${this.appBase}/external-connection-authenticate`;
    this.magicLinkAuthRedirectBase = `${this.appBase}/magic-link-authenticate`;
    this.oauthAuthRedirectBase = `${this.appBase}/oauth-authenticate`;
    this.ssoAuthRedirectBase = `${this.appBase}/sso-authenticate`;
    this.resetPasswordRedirectBase = `${this.appBase}/reset-password-authenticate`;
    this.browserLoginBase = `${this.appBase}/login`;
    this.browserExchangeSessionBase = `${this.appBase}/electron-exchange-session`;

    const preview = this.prNumber ? this.getPRLocation(this.prNumber) : undefined;
    this.assetsLocation = `${preview ?? this.appBase}/assets`;
    this.appHome = preview ?? this.origin();
    this.callStandaloneBase = `${preview ?? this.appBase}/calls`;
    this.callRoomBase = `${preview ?? this.appBase}/call`;
  }

  isBlue(): boolean {
    return this.location.hostname.includes('blue');
  }

  /** The number of the preview build that this page belongs to. */
  getPRNumber(): string | undefined {
    return /^\/pr\/(.*?)\/app\//.exec(this.location.pathname)?.[1];
  }

  getPRLocation(prNumber: string | number): string {
    return this.appBase && `${this.origin()}/pr/${prNumber}/app`;
  }

  private origin(): string {
    return this.appBase.replace(/\/s$/, '');
  }

  private target(blue: boolean): void {
    this.baseApiUrl = blue ? this.uri.blueApiBase : this.uri.apiBase;
    this.socketUrl = blue ? this.uri.blueWebSocket : this.uri.webSocket;
    this.browserWindow.registerApiUrl(this.baseApiUrl);
  }
}
