import { initialOf } from '../utils/initial-of';

const SIZE = 64;
const RADIUS = 6;
const SCHEMES = 8;

/**
 * Finished pictures, since notifications of the system take nothing else. Keyed by the logo's address, or by
 * scheme and letter.
 */
const images = new Map<string, string>();

/** The logo of an org as a rounded square. */
export async function roundedAvatarImage(url: string, size = SIZE): Promise<string> {
  return remembered(url, () => draw(url, size));
}

/** The letter that stands for an org without a logo. */
export async function fallbackAvatarImage(scheme: number, name: string): Promise<string> {
  return remembered(fallbackAvatarKey(scheme, name), () => draw(letterImage(scheme, name), SIZE));
}

function letterImage(scheme: number, name: string): string {
  const number = scheme >= 1 && scheme <= SCHEMES ? scheme : 1;
  // The theme's variables are set on the body.
  const style = getComputedStyle(document.body);
  const color = (part: string) => escaped(style.getPropertyValue(`--scheme-${number}-${part}`).trim());
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${SIZE}" height="${SIZE}">
    <rect width="${SIZE}" height="${SIZE}" rx="${RADIUS}" fill="${color('bg')}"/>
    <text x="50%" y="50%" dominant-baseline="central" text-anchor="middle" font-family="sans-serif"
      font-size="28" font-weight="600" fill="${color('text')}">${escaped(letterOf(name))}</text>
  </svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

async function remembered(key: string, drawNew: () => Promise<string>): Promise<string> {
  const image = images.get(key) ?? (await drawNew());
  images.set(key, image);
  return image;
}

/** The key of an org's letter for `invalidateAvatarImage`; for a logo that takes the address. */
export function fallbackAvatarKey(scheme: number, name: string): string {
  return `fallback-${scheme}-${letterOf(name)}`;
}

export function invalidateAvatarImage(key: string): void {
  images.delete(key);
}

function letterOf(name: string): string {
  return initialOf(name).toUpperCase() || '?';
}

function escaped(text: string): string {
  return text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
}

async function draw(url: string, size: number): Promise<string> {
  const image = new Image();
  image.crossOrigin = 'anonymous';
  await new Promise((resolve, reject) => {
    image.onload = resolve;
    image.onerror = reject;
    image.src = url;
  });
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = size;
  const context = canvas.getContext('2d');
  context?.roundRect(0, 0, size, size, RADIUS);
  context?.clip();
  context?.drawImage(image, 0, 0, size, size);
  return canvas.toDataURL('image/png');
}
