import * as electron from 'electron';
import log from 'electron-log/main';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';

import { createHost } from './host/create-host';

// The terminal or browser that has started the app may be closed earlier, and writing to its console would
// then fail.
for (const output of [process.stdout, process.stderr]) {
  output.on('error', () => undefined);
}

// For machines whose graphics stack fails to start.
if (process.env['HALVIO_DISABLE_GPU'] === '1') {
  electron.app.disableHardwareAcceleration();
}

const { app, logger } = createHost(electron, log);

// The tray of the desktop runs outside the snap, and can read icons only from the snap's shared folder.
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

// Only the first instance uses the settings file and opens windows. It gets the command line of this one.
if (electron.app.requestSingleInstanceLock()) {
  app.main();
} else {
  electron.app.quit();
}
