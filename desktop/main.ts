import * as electron from 'electron';
import log from 'electron-log/main';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';

import { createHost } from './host/create-host';

// Whatever started the app, a terminal or a browser, may go before it and take the console along.
for (const output of [process.stdout, process.stderr]) {
  output.on('error', () => undefined);
}

// For machines whose graphics stack fails to start.
if (process.env['HALVIO_DISABLE_GPU'] === '1') {
  electron.app.disableHardwareAcceleration();
}

const { app, logger } = createHost(electron, log);

// The desktop's tray lives outside the snap: it reads our icons only from the snap's shared folder.
const snapFolder = process.env['SNAP_USER_COMMON'];
if (snapFolder) {
  const temporaryFolder = join(snapFolder, 'tmp');
  try {
    mkdirSync(temporaryFolder, { recursive: true });
    process.env['TMPDIR'] = temporaryFolder;
  } catch (error) {
    logger.error('The tray may stay without its icon, no folder for it:', error);
  }
}

// The settings file and the windows belong to the first instance; it gets this one's command line.
if (electron.app.requestSingleInstanceLock()) {
  app.main();
} else {
  electron.app.quit();
}
