/** What a build of the host knows about its deployment. */
export const environment = {
  /** The scheme of the links that open the app; also the name of its snap. */
  appProtocol: 'halvio',
  /** Windows groups the app's taskbar entries and notifications under it. */
  appId: 'example.halvio',
  version: '1.71.0',
  updateUrl: 'https://halvio.example/s/downloads',
} as const;

/** Where the client is served in a run that isn't packaged. */
export const rendererAppPort = Number.parseInt(process.env['DEV_PORT'] ?? '', 10) || 9000;

/** The client's folder in the package, beside the host's own. */
export const rendererAppName = 'halvio-ui';
