import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

import type { SnapMediaStatus } from '@common/desktop/desktop-bridge';

import type { ElectronLogger } from '../host/electron-logger';
import { environment } from '../host/environment';
import type { Runtime } from '../host/runtime';

/** The permissions of the snap that the app may be running in. */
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
