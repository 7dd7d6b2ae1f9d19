import type { Configuration } from 'electron-builder';

import { APP_FOLDER } from '../build';
import { environment, snapDesktopId } from '../host/environment';

const feedAt = (path: string) => ({
  provider: 'generic' as const,
  url: `${environment.updateUrl}/${path}/updates`,
});

const entitlements = 'desktop/packaging/entitlements.plist';

/** What installers are made of and how systems know the app. */
export const installers: Configuration = {
  appId: environment.appId,
  productName: 'Halvio',
  extraMetadata: { author: 'Halvio' },
  directories: { app: APP_FOLDER, output: 'dist/installers' },
  files: ['**/*'],
  // The host is bundled and needs no packages.
  beforeBuild: async () => false,
  icon: 'desktop/assets/icons/app.png',
  protocols: { name: 'Halvio', schemes: [environment.appProtocol] },
  // An update has to have the same signature as the app, so an unsigned app could never be updated.
  forceCodeSigning: true,
  electronFuses: {
    runAsNode: false,
    enableNodeOptionsEnvironmentVariable: false,
    enableNodeCliInspectArguments: false,
    enableEmbeddedAsarIntegrityValidation: true,
    onlyLoadAppFromAsar: true,
  },
  mac: {
    target: ['dmg', 'zip'],
    category: 'public.app-category.business',
    entitlements,
    entitlementsInherit: entitlements,
    publish: feedAt('mac'),
  },
  win: { target: 'nsis', publish: feedAt('windows') },
  // Without a feed, because the snap store delivers updates.
  linux: { target: 'snap', category: 'Network;InstantMessaging', syncDesktopName: true, publish: null },
  snapcraft: {
    base: 'core22',
    core22: {
      // Under Wayland itself, Electron often opens no window with the graphics libraries of this base.
      allowNativeWayland: false,
      executableArgs: ['--ozone-platform=x11'],
      plugs: [
        'default',
        'camera',
        'audio-record',
        'screen-inhibit-control',
        {
          // electron-builder gives each snap this plug, with the libraries of an older base.
          'gnome-3-28-1804': {
            interface: 'content',
            content: 'gnome-42-2204',
            target: '$SNAP/gnome-platform',
            'default-provider': 'gnome-42-2204',
          },
        },
      ],
      desktop: { entry: { StartupWMClass: snapDesktopId } },
    },
  },
};
