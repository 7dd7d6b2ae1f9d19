import { BlurLevel } from './painter';

const BLURS = ['blur-low', 'blur-medium', 'blur-high'] as const;
export type BlurFilterKey = (typeof BLURS)[number];

/** What stands behind somebody in their camera's picture. The last three end with the id of the picture. */
export type BackgroundFilterKey =
  'none' | BlurFilterKey | `image-canned-${string}` | `image-org-${string}` | `image-user-${string}`;

export const isBlurFilter = (key: string | null | undefined): key is BlurFilterKey =>
  BLURS.some((blur) => blur === key);

/** The picture that a key names, and whose it is; nothing for keys without a picture. */
export function pictureOf(key: string | null | undefined) {
  const [, owner, id = ''] = /^image-(canned|org|user)-(.*)$/.exec(key ?? '') ?? [];
  return owner ? { owner: owner as 'canned' | 'org' | 'user', id } : undefined;
}

export const isBackgroundFilterKey = (key: string | null | undefined): key is BackgroundFilterKey =>
  key === 'none' || isBlurFilter(key) || pictureOf(key) !== undefined;

export function blurLevelOf(key: string): BlurLevel {
  switch (key) {
    case 'blur-medium':
      return 'medium';
    case 'blur-high':
      return 'high';
    default:
      return 'low';
  }
}
