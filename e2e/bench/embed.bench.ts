import { gzipSync } from 'node:zlib';

import { expect, test } from '../support/fixtures';

const LARGEST_KB = 5;

test('weighs the script for other sites', async ({ service }) => {
  const script = await fetch(`${service.url}/assets/sdk/embed.js`);
  const size = gzipSync(await script.text()).length / 1000;
  console.table({ 'script for other sites': { compressed: `${size.toFixed(1)} kB` } });
  expect(size).toBeLessThan(LARGEST_KB);
});
