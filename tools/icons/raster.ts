import { Layer } from './drawing';
import { kit } from './kit';

/** Draws layers from a square canvas of `units` as a PNG of `pixels`. */
export function png(layers: readonly Layer[], units: number, pixels: number, offset = 0): Buffer {
  const surface = kit.MakeSurface(pixels, pixels);
  if (!surface) {
    throw new Error('No surface to draw on.');
  }
  const canvas = surface.getCanvas();
  canvas.scale(pixels / units, pixels / units);
  canvas.translate(-offset, -offset);
  const paint = new kit.Paint();
  paint.setAntiAlias(true);
  for (const { shape, fill = '#000000', opacity = 1 } of layers) {
    const path = kit.Path.MakeFromSVGString(shape.data());
    if (path) {
      path.setFillType(kit.FillType.EvenOdd);
      paint.setColor(kit.parseColorString(fill));
      paint.setAlphaf(opacity);
      canvas.drawPath(path, paint);
    }
  }
  surface.flush();
  const bytes = surface.makeImageSnapshot().encodeToBytes();
  surface.delete();
  return Buffer.from(bytes ?? []);
}

/** Several sizes of one picture in the format that browsers and Windows read. */
export function ico(pictures: readonly { readonly pixels: number; readonly data: Buffer }[]): Buffer {
  const head = Buffer.alloc(6 + 16 * pictures.length);
  head.writeUInt16LE(1, 2);
  head.writeUInt16LE(pictures.length, 4);
  let offset = head.length;
  pictures.forEach(({ pixels, data }, index) => {
    const entry = 6 + 16 * index;
    head.writeUInt8(pixels % 256, entry);
    head.writeUInt8(pixels % 256, entry + 1);
    head.writeUInt16LE(1, entry + 4);
    head.writeUInt16LE(32, entry + 6);
    head.writeUInt32LE(data.length, entry + 8);
    head.writeUInt32LE(offset, entry + 12);
    offset += data.length;
  });
  return Buffer.concat([head, ...pictures.map(({ data }) => data)]);
}
