/** What an avatar needs to know of a person to decide what it draws. */
export interface AvatarSubject {
  photo?: string;
  name?: string;
  icon?: string;
  isZib?: boolean;
  isDeleted?: boolean;
  isGuest?: boolean;
  online?: boolean;
  snoozed?: boolean;
  numberBadge?: number;
  showConnectionIcon?: boolean;
}

export type AvatarPicture = 'persona' | 'deleted' | 'icon' | 'photo' | 'initial' | 'none';

export function choosePicture({ isZib, isDeleted, icon, photo, name }: AvatarSubject): AvatarPicture {
  if (isZib) {
    return 'persona';
  }
  if (isDeleted) {
    return 'deleted';
  }
  if (icon) {
    return 'icon';
  }
  if (photo) {
    return 'photo';
  }
  return name ? 'initial' : 'none';
}

export type AvatarMark =
  | { kind: 'connection' }
  | { kind: 'count'; count: number }
  | { kind: 'status'; isOnline: boolean; isSnoozed: boolean; isGuest: boolean };

/** The one mark over the lower right edge. */
export function chooseMark(subject: AvatarSubject): AvatarMark | undefined {
  const { isZib, showConnectionIcon, numberBadge = 0, online, snoozed } = subject;
  if (isZib) {
    return undefined;
  }
  if (showConnectionIcon) {
    return { kind: 'connection' };
  }
  if (numberBadge > 0) {
    return { kind: 'count', count: numberBadge };
  }
  if (online === undefined && !snoozed) {
    return undefined;
  }
  return { kind: 'status', isOnline: !!online, isSnoozed: !!snoozed, isGuest: !!subject.isGuest };
}

/** The classes that cut a notch for the mark into the picture. */
export function notchClasses(subject: AvatarSubject): string[] {
  const { isZib, isDeleted, showConnectionIcon, numberBadge = 0, online, snoozed } = subject;
  if (isZib) {
    return [];
  }
  const showsStatus = !isDeleted && !showConnectionIcon;
  return [
    showsStatus && (online !== undefined || snoozed !== undefined) && 'show-status',
    showsStatus && snoozed && 'snoozed',
    numberBadge > 0 && !showConnectionIcon && 'show-count',
    showConnectionIcon && 'show-connection',
    subject.isGuest && 'is-guest',
  ].filter((name) => typeof name === 'string');
}

/** The photo's address with its version, so that a new photo isn't taken from the cache. */
export function withVersion(
  src: string | null | undefined,
  version: number | string | null | undefined,
): string | undefined {
  if (!src) {
    return undefined;
  }
  if (/[?&]v(ersion)?=/.test(src)) {
    return src;
  }
  return version === undefined ? undefined : `${src}?v=${version}`;
}
