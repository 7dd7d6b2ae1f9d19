import type { MediaPermission } from './media-requests';

/** Runs in every frame, where it asks the host before the frame gets a camera, a microphone or a screen. */
export function guardMedia(allow: (permission: MediaPermission) => Promise<unknown>): void {
  // Pages without a secure address have no devices.
  const devices = (navigator as Partial<Navigator>).mediaDevices;
  if (!devices) {
    return;
  }
  const ask = async (permission: MediaPermission) => {
    if (!(await allow(permission))) {
      throw new DOMException('Permission denied', 'NotAllowedError');
    }
  };
  const open = devices.getUserMedia.bind(devices);
  devices.getUserMedia = async (constraints) => {
    await ask('media');
    return open(constraints);
  };
  const capture = devices.getDisplayMedia.bind(devices);
  devices.getDisplayMedia = async (options) => {
    await ask('display-capture');
    // Whatever was chosen, the page itself is shown: the browser would ask again for anything else.
    return capture({ ...options, preferCurrentTab: true } as DisplayMediaStreamOptions);
  };
}
