import type { Notification } from 'electron';
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

import type { SnapMediaStatus } from '@common/desktop/desktop-bridge';

import type { ElectronLogger } from '../host/electron-logger';
import { desktopId, environment, snapDesktopId } from '../host/environment';
import type { Runtime } from '../host/runtime';

/** The snap that the app may be running in. */
export class Snap {
  constructor(
    private readonly electron: Runtime<'app'>,
    private readonly logger: ElectronLogger,
  ) {}

  /**
   * A terminal from another snap passes its variables on, so an app that isn't packaged is never in a snap of
   * its own.
   */
  isSnapEnvironment(): boolean {
    return !!process.env['SNAP'] && this.electron.app.isPackaged;
  }

  /** Tells docks and window lists by which desktop file they know the app. Call it before the app is ready. */
  initDesktopName(): void {
    if (this.isSnapEnvironment()) {
      this.electron.app.setDesktopName(`${snapDesktopId}.desktop`);
    }
  }

  /**
   * In a snap, the system's library for notifications itself puts the snap's name before that of the desktop
   * file. Electron takes the name from the environment each time.
   */
  showNotification(notification: Notification): void {
    if (!this.isSnapEnvironment()) {
      notification.show();
      return;
    }
    process.env['CHROME_DESKTOP'] = `${desktopId}.desktop`;
    try {
      notification.show();
    } finally {
      process.env['CHROME_DESKTOP'] = `${snapDesktopId}.desktop`;
    }
  }

  /** Whether camera and microphone can be used. In a snap their interfaces have to be connected first. */
  async getSnapMediaStatus(): Promise<SnapMediaStatus> {
    if (!this.isSnapEnvironment()) {
      return { isSnapEnvironment: false, cameraConnected: true, audioConnected: true };
    }
    const [cameraConnected, audioConnected] = await Promise.all([
      this.isConnected('camera'),
      this.isConnected('audio-record'),
    ]);
    return { isSnapEnvironment: true, cameraConnected, audioConnected, snapName: environment.appProtocol };
  }

  private async isConnected(plug: string): Promise<boolean> {
    try {
      await promisify(execFile)('snapctl', ['is-connected', plug]);
      return true;
    } catch (error) {
      this.logger.warn(`[snap] plug "${plug}" is not connected`, error);
      return false;
    }
  }
}
