import { expect, it } from 'vitest';

import { badgeIconFile, trayIconFile } from './unread-icons';

it.each([
  [0, 0, 'icon.png', undefined],
  [5, 0, 'icon-missed.png', 'badge.png'],
  [5, 3, 'icon-unread.png', 'badge-3.png'],
  [0, 12, 'icon-unread.png', 'badge-9+.png'],
])('%i messages and %i mentions show %s and %s', (unreadMessages, unreadMentions, tray, badge) => {
  const counts = { unreadMessages, unreadMentions };
  expect([trayIconFile('linux', counts), badgeIconFile(counts)]).toEqual([tray, badge]);
  expect(trayIconFile('darwin', counts)).toBe('icon.png');
});
