import { mkdirSync, writeFileSync } from 'node:fs';

import { pictures } from './pictures';

for (const [path, data] of pictures) {
  const file = new URL(`../../${path}`, import.meta.url);
  mkdirSync(new URL('.', file), { recursive: true });
  writeFileSync(file, data);
}
