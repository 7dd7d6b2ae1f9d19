import { Environment, EnvironmentUris } from '@client/core/environment/environment';
import { GIF_SERVICE } from '@common/gifs/gif-service';

/**
 * The origin of the service, set by `ng build --define`. If it is empty, the client talks to the server that
 * its page comes from.
 */
declare const SERVICE_ORIGIN: string;

/** The packaged desktop page has no origin of its own and needs a fixed one. */
const LOCAL_SERVICE = 'http://localhost:7400';

function deploymentUris(serviceOrigin: string, page: Pick<Location, 'protocol' | 'origin'>): EnvironmentUris {
  const origin = serviceOrigin || (page.protocol === 'file:' ? LOCAL_SERVICE : page.origin);
  const apiBase = `${origin}/`;
  const webSocket = origin.replace(/^http/, 'ws');
  const appDownload = `${origin}/downloads`;
  return {
    webSocket,
    blueWebSocket: webSocket,
    stytchApi: origin,
    apiBase,
    blueApiBase: apiBase,
    electronProtocol: 'halvio',
    appDownload,
    blueAppDownload: appDownload,
    flags: origin,
    flagEvents: origin,
    gifs: new URL(GIF_SERVICE.search, origin).href,
    publicSite: apiBase,
    gmail: 'https://mail.google.com/',
    outlook: 'https://outlook.office.com/mail/',
  };
}

export const environmentRecord: Environment = {
  stytchPublicToken: 'public-token-live-3c9e51d0-a7b2-4e16-9d58-b1e7c0a4f263',
  oAuthClientId: '1b7d09ac6f3e52d8a0c4b9e1f7265d3a',
  ldClientId: '5d1f9c2a0b7e4c3d8a6f1e90',
  productName: 'Halvio',
  supportEmail: 'support@halvio.example',
  giphyApiKey: 'Qz7LpW2nXk4RtY9vBc6HsJ1dMf3GqN8e',
  streamApiKey: 'q4xt7kzp2nvd',
  uri: deploymentUris(SERVICE_ORIGIN, location),
  isProduction: true,
};
