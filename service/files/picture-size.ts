import { imageSize } from 'image-size';

import type { ChatFile } from '@client/core/records/chat-records';

/** Thumbnails fit into a square with sides of this many pixels. */
export const THUMBNAIL = 480;

/** Reads the size of a picture, and of the thumbnail that it will get, from the first bytes of its file. */
export function measurePicture(start: Uint8Array): Partial<ChatFile> {
  try {
    const size = imageSize(start);
    // Cameras store many pictures lying on their side.
    const isTurned = (size.orientation ?? 1) > 4;
    const [width, height] = isTurned ? [size.height, size.width] : [size.width, size.height];
    const scale = Math.min(1, THUMBNAIL / Math.max(width, height));
    return {
      width,
      height,
      thumbnailWidth: Math.round(width * scale),
      thumbnailHeight: Math.round(height * scale),
    };
  } catch {
    // The file claims to be a picture but isn't one that can be read.
    return {};
  }
}
