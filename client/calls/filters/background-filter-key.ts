import { BlurLevel } from './painter';

const BLURS = ['blur-low', 'blur-medium', 'blur-high'] as const;
export type BlurFilterKey = (typeof BLURS)[number];

/** What stands behind somebody in their camera's picture. The last three end with the id of the picture. */
export type BackgroundFilterKey =
  'none' | BlurFilterKey | `image-canned-${string}` | `image-org-${string}` | `image-user-${string}`;

const startsWith =
  <Start extends string>(start: Start) =>
  (key: string | null | undefined): key is `${Start}${string}` =>
    key?.startsWith(start) ?? false;

export const isBlurFilter = (key: string | null | undefined): key is BlurFilterKey =>
  BLURS.some((blur) => blur === key);
export const isCannedImageFilter = startsWith('image-canned-');
export const isOrgImageFilter = startsWith('image-org-');
export const isUserImageFilter = startsWith('image-user-');
export const isImageFilter = (key: string | null | undefined) =>
  isCannedImageFilter(key) || isOrgImageFilter(key) || isUserImageFilter(key);

export const isBackgroundFilterKey = (key: string | null | undefined): key is BackgroundFilterKey =>
  key === 'none' || isBlurFilter(key) || isImageFilter(key);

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
