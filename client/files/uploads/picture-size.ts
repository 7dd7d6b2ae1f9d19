import { NewFile } from '@client/core/api/chat/file-uploads-api';
import { measurePicture } from '@common/files/picture-size';

import { AttachmentUtils, UPLOAD_CHUNK_SIZE } from '../records/attachment-utils';

/**
 * The size of a picture; nothing for other files. It is read and not drawn, since browsers draw nothing in windows that
 * nobody sees.
 */
export async function pictureSizeOf(file: File): Promise<Pick<NewFile, 'width' | 'height'>> {
  if (!AttachmentUtils.hasImageExtension(file.name)) {
    return {};
  }
  try {
    const start = await file.slice(0, UPLOAD_CHUNK_SIZE).arrayBuffer();
    const { width, height } = measurePicture(new Uint8Array(start));
    return { width, height };
  } catch {
    // The upload says that the file can't be read.
    return {};
  }
}
