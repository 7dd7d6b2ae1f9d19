// Adds the scripts of the chat to the built index page. For somebody who is signed in they then load together
// with the client's own scripts, instead of one after the other as each is parsed.
import { readFileSync, readdirSync, writeFileSync } from 'node:fs';

const folder = new URL('../dist/client/browser/', import.meta.url);
const PLACE = 'const chatScripts = [];';

const read = (file) => readFileSync(new URL(file, folder), 'utf8');
const index = read('index.html');
const scripts = new Map(
  readdirSync(folder)
    .filter((file) => file.endsWith('.js') && !file.startsWith('main'))
    .map((file) => [file, read(file)]),
);

const chat = new Set([...scripts.keys()].filter((file) => /\bas signedInRoutes\b/.test(scripts.get(file))));
if (!chat.size || !index.includes(PLACE)) {
  throw new Error('The scripts of the chat, or their place in the index page, are not where they were.');
}
// The loop also visits files that are added to the set while it runs.
for (const file of chat) {
  for (const [, imported] of scripts.get(file).matchAll(/\b(?:from|import)\s*"\.\/([^"]+)"/g)) {
    if (scripts.has(imported)) {
      chat.add(imported);
    }
  }
}
writeFileSync(
  new URL('index.html', folder),
  index.replace(PLACE, `const chatScripts = ${JSON.stringify([...chat])};`),
);
