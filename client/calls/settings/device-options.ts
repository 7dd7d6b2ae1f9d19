export interface DeviceOption {
  readonly deviceId: string;
  readonly label: string;
}

/**
 * The devices to choose from, led by `default`, which leaves the choice to the system. Browsers list it again among the
 * others, and hide all ids from pages without permission.
 */
export const deviceOptions = (devices: readonly MediaDeviceInfo[]): readonly DeviceOption[] => [
  { deviceId: 'default', label: 'System Default' },
  ...devices
    .filter(({ deviceId }) => deviceId && deviceId !== 'default')
    .map(({ deviceId, label }) => ({ deviceId, label: normalizeDeviceLabel(label) })),
];

/** The name of a device without the id that browsers add at a USB port, such as "(046d:0825)". */
export const normalizeDeviceLabel = (label: string): string =>
  label.replace(/\s*\([0-9a-f]{4}:[0-9a-f]{4}\)\s*$/i, '').trim() || 'Unknown Device';

/**
 * The id that a list of devices shows as chosen. A choice that is left to the browser is stored as an empty id, and
 * shows as the system's default.
 */
export const shownDevice = (deviceId: string): string => deviceId || 'default';
export const chosenDevice = (shown: string): string => (shown === 'default' ? '' : shown);
