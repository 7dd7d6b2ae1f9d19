import { build } from 'electron-builder';
import { dirname } from 'node:path';

import { STAND_IN, placeClient } from '../../desktop/build';
import { installers } from '../../desktop/packaging/installers';

/**
 * Packs the app as for its installers, but with the stand-in instead of Electron. Gives the folder that it
 * runs from.
 */
export async function packApp(): Promise<string> {
  placeClient('dist/client/browser');
  await build({
    config: {
      ...installers,
      directories: { ...installers.directories, output: 'dist/packed' },
      electronDist: dirname(STAND_IN),
      // These two options work only with Electron's own program.
      asar: false,
      electronFuses: null,
    },
    linux: ['dir'],
    publish: 'never',
  });
  return 'dist/packed/linux-unpacked/resources/app';
}
