import { app } from 'electron';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';

import { App } from './host/app';
import { ElectronLogger } from './host/electron-logger';

// For machines whose graphics stack fails to start.
if (process.env['HALVIO_DISABLE_GPU'] === '1') {
  app.disableHardwareAcceleration();
}

// The desktop's tray lives outside the snap: it reads our icons only from the snap's shared folder.
const snapFolder = process.env['SNAP_USER_COMMON'];
if (snapFolder) {
  const temporaryFolder = join(snapFolder, 'tmp');
  try {
    mkdirSync(temporaryFolder, { recursive: true });
    process.env['TMPDIR'] = temporaryFolder;
  } catch (error) {
    ElectronLogger.error('The tray may stay without its icon, no folder for it:', error);
  }
}

// The settings file and the windows belong to the first instance; it gets this one's command line.
if (app.requestSingleInstanceLock()) {
  App.main();
} else {
  app.quit();
}
