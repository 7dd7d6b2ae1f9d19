import { imageSize } from 'image-size';

/** Thumbnails fit into a square with sides of this many pixels. */
export const THUMBNAIL = 480;

/** The size of a picture, and of the thumbnail that it will get, in pixels. */
export interface PictureSizes {
  readonly width: number;
  readonly height: number;
  readonly thumbnailWidth: number;
  readonly thumbnailHeight: number;
}

export function picturesOf(width: number, height: number): PictureSizes {
  const scale = Math.min(1, THUMBNAIL / Math.max(width, height));
  return {
    width,
    height,
    thumbnailWidth: Math.round(width * scale),
    thumbnailHeight: Math.round(height * scale),
  };
}

/** Reads the sizes from the first bytes of a picture's file. */
export function measurePicture(start: Uint8Array): Partial<PictureSizes> {
  try {
    const size = imageSize(start);
    // Cameras store many pictures lying on their side.
    const isTurned = (size.orientation ?? 1) > 4;
    return isTurned ? picturesOf(size.height, size.width) : picturesOf(size.width, size.height);
  } catch {
    // The file claims to be a picture but isn't one that can be read.
    return {};
  }
}
