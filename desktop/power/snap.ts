import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

import type { SnapMediaStatus } from '@common/desktop/desktop-bridge';

import type { ElectronLogger } from '../host/electron-logger';
import { environment } from '../host/environment';
import type { Runtime } from '../host/runtime';

/** What the app's snap, if it runs in one, lets it do. */
export class Snap {
  constructor(
    private readonly electron: Runtime<'app'>,
    private readonly logger: ElectronLogger,
  ) {}

  /** A terminal from another snap passes its variables on: only a packaged app can be in its own. */
  isSnapEnvironment(): boolean {
    return !!process.env['SNAP'] && this.electron.app.isPackaged;
  }

  /** Inside a snap camera and microphone work only once their interfaces are connected. */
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
