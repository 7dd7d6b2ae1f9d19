import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';

import { pictures } from './pictures';

it('keeps the pictures of the tray, the badge and the tab as the mark is drawn (`npm run pictures`)', () => {
  const stale = [...pictures]
    .filter(([path, data]) => !readFileSync(path).equals(data))
    .map(([path]) => path);
  expect(stale).toEqual([]);
});
