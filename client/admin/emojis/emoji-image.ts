const MAX_BYTES = 256 * 1024;
const TYPES = ['image/png', 'image/gif', 'image/webp'];

/** The reason why a file can't become an emoji. */
export function imageProblem({ size, type }: Pick<File, 'size' | 'type'>): string | undefined {
  if (size > MAX_BYTES) {
    return 'File must be smaller than 256KB';
  }
  return TYPES.includes(type) ? undefined : 'File must be PNG, GIF, or WebP';
}
