import type { DesktopBridge } from '@common/desktop/desktop-bridge';

/** The way to the host; a page outside the desktop app has none. */
export const desktopBridge = (): DesktopBridge | undefined =>
  (globalThis as { DesktopBridge?: DesktopBridge }).DesktopBridge;
