import type { LogLevel } from '@common/desktop/desktop-bridge';

/** The settings file, as it stands on disk. */
export interface Settings {
  logLevel: LogLevel;
  width: number;
  height: number;
  isMaximized: boolean;
  isFullScreen: boolean;
  popupWidth: number;
  popupHeight: number;
  isPopupMaximized: boolean;
  isPopupFullScreen: boolean;
  x?: number;
  y?: number;
  popupX?: number;
  popupY?: number;
}

const LOG_LEVELS: readonly unknown[] = ['debug', 'info', 'warn', 'error'] satisfies LogLevel[];

export function defaultSettings(workArea: { width: number; height: number }): Settings {
  const width = Math.min(1280, workArea.width || 1280);
  const height = Math.min(720, workArea.height || 720);
  return {
    logLevel: 'error',
    width,
    height,
    isMaximized: false,
    isFullScreen: false,
    popupWidth: width,
    popupHeight: height,
    isPopupMaximized: false,
    isPopupFullScreen: false,
  };
}

/**
 * The defaults, overridden by the values of a settings file. Values that would be invalid are ignored; those
 * of other versions are kept.
 */
export function readSettings(text: string, defaults: Settings): Settings {
  const stored: unknown = JSON.parse(text);
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) {
    return defaults;
  }
  const samples = { ...defaults, x: 0, y: 0, popupX: 0, popupY: 0 } as Record<string, unknown>;
  const usable = Object.entries(stored).filter(([key, value]) =>
    key === 'logLevel'
      ? LOG_LEVELS.includes(value)
      : !(key in samples) || typeof value === typeof samples[key],
  );
  return { ...defaults, ...Object.fromEntries(usable) };
}
