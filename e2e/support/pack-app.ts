import { build } from 'electron-builder';
import { readFileSync, readdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

import { STAND_IN, placeClient } from '../../desktop/build';
import { rendererAppName } from '../../desktop/host/environment';
import { installers } from '../../desktop/packaging/installers';

/**
 * Packs the app as for its installers, but with the stand-in instead of Electron. Gives the folder that it
 * runs from.
 */
export async function packApp({ url }: { readonly url: string }): Promise<string> {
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
  const folder = 'dist/packed/linux-unpacked/resources/app';
  useService(url, join(folder, rendererAppName));
  return folder;
}

/** A packed client has the address of its service built in, and each test has a service at another one. */
function useService(url: string, clientFolder: string): void {
  for (const name of readdirSync(clientFolder).filter((file) => /^main.*\.js$/.test(file))) {
    const script = join(clientFolder, name);
    writeFileSync(script, readFileSync(script, 'utf8').replaceAll('http://localhost:7400', url));
  }
}
