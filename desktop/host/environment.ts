/** What a build of the host knows about its deployment. */
export const environment = {
  /** The scheme of the links that open the app; also the name of its snap. */
  appProtocol: 'halvio',
  /** Windows groups the taskbar entries and notifications of the app by this id. */
  appId: 'example.halvio',
  version: '1.71.0',
  updateUrl: 'https://halvio.example/s/downloads',
} as const;

/** Linux desktops know the app by the file `<id>.desktop`, which it is installed with. */
export const desktopId = 'halvio';
/** In a snap, snapd puts the snap's name before that of the file. */
export const snapDesktopId = `${environment.appProtocol}_${desktopId}`;

/** The port that serves the client when the app isn't packaged. */
export const rendererAppPort = Number.parseInt(process.env['DEV_PORT'] ?? '', 10) || 9000;

/** The folder of the client in the package, beside the host's. */
export const rendererAppName = 'halvio-ui';
