// Writes into the built index page which scripts the chat needs: whoever is signed in gets them side by side with
// the client's own, and not one after the other as each is read.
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
// A set also visits what is added on the way.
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
