import { Artwork, Drawing, Layer, TONE } from './drawing';
import { Style, libraryShapes } from './library';
import { Shape } from './shape';

const STYLES: Readonly<Record<string, Style>> = { Fill: 'fill', Outline: 'regular', Duotone: 'duotone' };

function fromLibrary(icon: string, drawing: string): Artwork {
  const style = STYLES[icon.split('_')[1] ?? ''] ?? 'regular';
  const shapes = libraryShapes(drawing, style);
  return {
    layers: shapes.map((shape, index) => (index < shapes.length - 1 ? { shape, opacity: TONE } : { shape })),
  };
}

export function artwork(icon: string, drawing: Drawing): Artwork {
  if (typeof drawing === 'string') {
    return fromLibrary(icon, drawing);
  }
  if (drawing instanceof Shape) {
    return { layers: [{ shape: drawing }] };
  }
  return Array.isArray(drawing) ? { layers: drawing as readonly Layer[] } : (drawing as Artwork);
}

function layerMarkup({ shape, opacity, fill = 'currentcolor', className }: Layer): string {
  const data = shape.data();
  const attributes = {
    class: className,
    d: data,
    fill: fill === 'none' ? undefined : fill,
    // Only an icon with a second outline can have holes, for which the rule is needed.
    'fill-rule': data.lastIndexOf('M') > 0 ? 'evenodd' : undefined,
    'clip-rule': data.lastIndexOf('M') > 0 ? 'evenodd' : undefined,
    opacity,
  };
  const text = Object.entries(attributes).map(([name, value]) =>
    value === undefined ? '' : ` ${name}="${value}"`,
  );
  return `<path${text.join('')}/>`;
}

/** The icon's SVG, as it is put into the page. */
export function iconMarkup(icon: string, drawing: Drawing): string {
  const { canvas = [24, 24], size, markup = '', layers = [] } = artwork(icon, drawing);
  const root = [
    `title="${icon}"`,
    'xmlns="http://www.w3.org/2000/svg"',
    ...(size ? [`width="${size}" height="${size}"`] : []),
    `viewBox="0 0 ${canvas.join(' ')}"`,
    'fill="none"',
  ];
  return `<svg ${root.join(' ')}>${layers.map(layerMarkup).join('')}${markup}</svg>`;
}
