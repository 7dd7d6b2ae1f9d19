import { InjectionToken } from '@angular/core';

/** Addresses of one deployment. Bases end in "/", socket addresses have no path. */
export interface EnvironmentUris {
  readonly webSocket: string;
  readonly blueWebSocket: string;
  readonly stytchApi: string;
  readonly apiBase: string;
  readonly blueApiBase: string;
  readonly electronProtocol: string;
  readonly appDownload: string;
  readonly blueAppDownload: string;
  /** The flag service: its values, its stream of changes, and where it takes usage events. */
  readonly flags: string;
  readonly flagEvents: string;
  /** Where GIFs are searched. Ends in "/". */
  readonly gifs: string;
  /** Terms, documentation and other pages for everybody. */
  readonly publicSite: string;
  /** Where people who wait for a mail may look. */
  readonly gmail: string;
  readonly outlook: string;
}

/** What a build knows about the deployment it is made for. */
export interface Environment {
  readonly stytchPublicToken: string;
  readonly oAuthClientId: string;
  readonly ldClientId: string;
  readonly productName: string;
  readonly supportEmail: string;
  readonly giphyApiKey: string;
  readonly streamApiKey: string;
  readonly uri: EnvironmentUris;
  readonly isProduction: boolean;
}

export const environment = new InjectionToken<Environment>('environment');
