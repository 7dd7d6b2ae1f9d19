import { app } from 'electron';
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

import type { SnapMediaStatus } from '@common/desktop/desktop-bridge';

import { ElectronLogger } from '../host/electron-logger';
import { environment } from '../host/environment';

/** A terminal from another snap passes its variables on: only a packaged app can be in its own. */
export const isSnapEnvironment = (): boolean => !!process.env['SNAP'] && app.isPackaged;

/** Inside a snap camera and microphone work only once their interfaces are connected. */
export async function getSnapMediaStatus(): Promise<SnapMediaStatus> {
  if (!isSnapEnvironment()) {
    return { isSnapEnvironment: false, cameraConnected: true, audioConnected: true };
  }
  const [cameraConnected, audioConnected] = await Promise.all([
    isConnected('camera'),
    isConnected('audio-record'),
  ]);
  return { isSnapEnvironment: true, cameraConnected, audioConnected, snapName: environment.appProtocol };
}

async function isConnected(plug: string): Promise<boolean> {
  try {
    await promisify(execFile)('snapctl', ['is-connected', plug]);
    return true;
  } catch (error) {
    ElectronLogger.warn(`[snap] plug "${plug}" is not connected`, error);
    return false;
  }
}
