/**
 * The middle of a picture as a square PNG of the given side, as a data address. Fails for a file that the
 * browser can't read as a picture.
 */
export async function squarePicture(file: Blob, side: number): Promise<string> {
  const picture = new Image();
  const address = URL.createObjectURL(file);
  try {
    picture.src = address;
    await picture.decode();
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = side;
    const { naturalWidth: width, naturalHeight: height } = picture;
    const cut = Math.min(width, height);
    const context = canvas.getContext('2d');
    if (!cut || !context) {
      throw new Error('The picture has no size.');
    }
    context.imageSmoothingQuality = 'high';
    context.drawImage(picture, (width - cut) / 2, (height - cut) / 2, cut, cut, 0, 0, side, side);
    return canvas.toDataURL('image/png');
  } finally {
    URL.revokeObjectURL(address);
  }
}
