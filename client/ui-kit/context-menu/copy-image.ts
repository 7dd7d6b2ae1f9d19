/**
 * Copies an image as PNG, the only format that clipboards take. The promise is handed over as it is, because
 * browsers allow writing only for a short time after a click.
 */
export async function copyImageBlobToClipboard(image: Blob | Promise<Blob>): Promise<void> {
  const png = Promise.resolve(image).then((blob) => (blob.type === 'image/png' ? blob : toPng(blob)));
  await navigator.clipboard.write([new ClipboardItem({ 'image/png': png })]);
}

async function toPng(blob: Blob): Promise<Blob> {
  const url = URL.createObjectURL(blob);
  try {
    const image = new Image();
    image.src = url;
    await image.decode();
    const canvas = document.createElement('canvas');
    [canvas.width, canvas.height] = [image.naturalWidth, image.naturalHeight];
    canvas.getContext('2d')?.drawImage(image, 0, 0);
    return await new Promise((resolve, reject) =>
      canvas.toBlob((png) => (png ? resolve(png) : reject(new Error('The image can’t be drawn.')))),
    );
  } finally {
    URL.revokeObjectURL(url);
  }
}
