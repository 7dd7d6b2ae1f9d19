import { powerMonitor } from 'electron';

import { sendToMainPage } from '../bridge/page-events';
import { ElectronLogger } from '../host/electron-logger';

/** The client holds back its work while the system sleeps or the screen is locked. */
export function initPowerMonitorListeners(): void {
  ElectronLogger.debug('Initializing power monitor listeners');
  powerMonitor.on('suspend', () => sendToMainPage('suspend'));
  powerMonitor.on('resume', () => sendToMainPage('resume'));
  powerMonitor.on('lock-screen', () => sendToMainPage('lockScreen'));
  powerMonitor.on('unlock-screen', () => sendToMainPage('unlockScreen'));
}
