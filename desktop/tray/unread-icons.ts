import type { UnreadCounts } from '@common/desktop/desktop-bridge';

/** On macOS the icon in the menu bar never changes. */
export function trayIconFile(platform: string, { unreadMessages, unreadMentions }: UnreadCounts): string {
  if (platform === 'darwin' || (!unreadMessages && !unreadMentions)) {
    return 'icon.png';
  }
  return unreadMentions > 0 ? 'icon-unread.png' : 'icon-missed.png';
}

/** The picture over the taskbar button, if there is something unread. */
export function badgeIconFile({ unreadMessages, unreadMentions }: UnreadCounts): string | undefined {
  if (unreadMentions > 0) {
    return `badge-${unreadMentions > 9 ? '9+' : unreadMentions}.png`;
  }
  return unreadMessages > 0 ? 'badge.png' : undefined;
}
