import { expect, it } from 'vitest';

import { desktopEntry } from './desktop-entry';

it.each([
  ['/opt/halvio-1.2/app', '/opt/halvio-1.2/app'],
  ['/home/me/my app', '"/home/me/my app"'],
  ['/home/me/50% $ale', '"/home/me/50%% \\\\$ale"'],
])('a desktop can start %s', (folder, written) =>
  expect(desktopEntry('/usr/bin/electron', folder, 'x-scheme-handler/halvio', 7400)).toContain(
    `\nExec=env DEV_PORT=7400 /usr/bin/electron --no-sandbox ${written} %u\n`,
  ),
);
