import { AttachmentUtils } from '../records/attachment-utils';

/** How large the browser shows a picture. Nothing for other files, and for pictures that it can't read. */
export async function pictureSizeOf(
  file: File,
): Promise<{ readonly width?: number; readonly height?: number }> {
  if (!AttachmentUtils.hasImageExtension(file.name)) {
    return {};
  }
  const image = new Image();
  image.src = AttachmentUtils.viewUrl(file, file.name);
  try {
    await image.decode();
    return { width: image.naturalWidth, height: image.naturalHeight };
  } catch {
    return {};
  } finally {
    URL.revokeObjectURL(image.src);
  }
}
