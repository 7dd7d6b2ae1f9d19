/** The bot persona has a picture for each theme family. */
export function zibAvatarPath(family: string): string {
  return `assets/images/zib-avatars/${family}.png`;
}

export const DEFAULT_ZIB_AVATAR = zibAvatarPath('magpie');
