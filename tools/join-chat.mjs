// Joins the many small scripts of the chat in the built client into a few, and names those of the first screen in the
// index page. For somebody who is signed in they then load together with the client's main script.
import { readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { basename } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';
import { rolldown } from 'rolldown';

const folder = fileURLToPath(new URL('../dist/client/browser/', import.meta.url));
const PLACE = 'const chatLinks = [];';

const { define = [] } = parseArgs({
  options: { define: { type: 'string', multiple: true } },
  strict: false,
}).values;
/** Empty where the client talks to the server that its page comes from. */
const serviceOrigin = /\bSERVICE_ORIGIN=['"](.*?)['"]/.exec(define.join())?.[1] ?? '';
/** Whether the service answers, which a client that resumes a session asks before anything else. */
const firstRequest = {
  rel: 'preload',
  as: 'fetch',
  crossOrigin: '',
  href: `${serviceOrigin}/api/deployment`,
};

const read = (file) => readFileSync(folder + file, 'utf8');
const scripts = new Map(
  readdirSync(folder)
    .filter((file) => file.endsWith('.js'))
    .map((file) => [file, read(file)]),
);
const STATS = fileURLToPath(new URL('../dist/client/browser-stats.json', import.meta.url));
/** The script with which each part begins that loads on demand, by its source file. */
const entries = new Map(
  Object.entries(JSON.parse(readFileSync(STATS, 'utf8')).outputs).map(([script, { entryPoint }]) => [
    entryPoint,
    script,
  ]),
);
function entryOf(source) {
  const entry = entries.get(`client/${source}`);
  if (!scripts.has(entry)) {
    throw new Error(`No script begins with client/${source}.`);
  }
  return entry;
}
const main = entryOf('main.ts');
const chatEntry = entryOf('app/signed-in-routes.ts');
const embedEntry = entryOf('app/embedded-routes.ts');
let index = read('index.html');
if (!index.includes(PLACE)) {
  throw new Error('The index page has no place for the scripts of the chat.');
}

const found = (file, pattern) =>
  [...scripts.get(file).matchAll(pattern)].map(([, name]) => name).filter((name) => scripts.has(name));
const importsOf = (file) => found(file, /\b(?:from|import)\s*"\.\/([^"]+)"/g);
const laterImportsOf = (file) => found(file, /\bimport\(\s*["'`]\.\/([^"'`]+)["'`]\s*\)/g);

/** These scripts and all that load with them. */
function withImports(files) {
  const all = new Set(files);
  // The loop also visits files that are added to the set while it runs.
  for (const file of all) {
    importsOf(file).forEach((imported) => all.add(imported));
  }
  all.delete(main);
  return all;
}

const chat = withImports([chatEntry, entryOf('calls/header/channel-call.component.ts')]);
// What pages without the chat load as well stays out of it, or they would load all of the chat.
const pages = laterImportsOf(main).filter((file) => ![chatEntry, embedEntry].includes(file));
const others = withImports(pages);
const shared = new Set([...chat].filter((file) => others.has(file)));
/** What signed-in people load by themselves once the first screen is drawn. */
const loadedSoon = (...sources) => withImports(sources.map(entryOf));
// The editor comes first: people may be typing already.
const editor = loadedSoon(
  'chat/composer/editor/composer-editor.ts',
  'chat/composer/tables/table-handles.component.ts',
);
const soon = loadedSoon(
  'announcements/message/announcement-message.component.ts',
  'chat/app-card/app-cards.component.ts',
  'chat/calendar/calendar-cards.component.ts',
  'calls/dock/call-dock.component.ts',
  'calls/state/call.facade.ts',
  'calls/message/call-message.component.ts',
  'calls/header/call-options.component.ts',
  'calls/ringer/call-ringer.component.ts',
  'chat/screen-state/navigation/closed-chat-alert.component.ts',
  'connections/alerts/connection-cards.ts',
  'todos/due/due-notifications.ts',
  'files/message/message-files.component.ts',
  'connections/pending/pending-connections.component.ts',
);
const group = (name, files) => ({ name, test: (id) => files.has(basename(id)) });

const bundle = await rolldown({ input: folder + main, preserveEntrySignatures: 'allow-extension' });
const { output } = await bundle.generate({
  // Names are shortened again, since scripts that have been joined have many in common.
  minify: { mangle: true, compress: false },
  // The first group that a script fits takes it, with what it imports.
  codeSplitting: {
    groups: [
      { name: 'main', tags: ['$initial'] },
      group('shared', shared),
      group('chat', chat),
      // In pieces, so that no other page gets more than it needs.
      {
        ...group('page', new Set([...editor, ...soon].filter((file) => others.has(file)))),
        entriesAware: true,
        entriesAwareMergeThreshold: 20_000,
      },
      group('editor', editor),
      group('soon', soon),
    ],
  },
  entryFileNames: 'main-[hash].js',
  chunkFileNames: ({ name }) => `${name.replace(/~.*|-[\w-]{8}$/, '')}-[hash].js`,
});
await bundle.close();

const joined = output.filter(({ type }) => type === 'chunk');
for (const page of joined.filter(({ moduleIds }) => moduleIds.some((id) => pages.includes(basename(id))))) {
  const loaded = new Set([page]);
  // Grows while the loop runs.
  for (const { imports } of loaded) {
    joined.filter(({ fileName }) => imports.includes(fileName)).forEach((script) => loaded.add(script));
  }
  if ([...loaded].some(({ name }) => name === 'chat')) {
    throw new Error(`${page.fileName}, a page without the chat, loads all of it.`);
  }
}
const used = new Set(joined.flatMap(({ moduleIds }) => moduleIds.map((id) => basename(id))));
used.forEach((file) => rmSync(folder + file, { force: true }));
joined.forEach(({ fileName, code }) => writeFileSync(folder + fileName, code));

const newMain = joined.find(({ isEntry }) => isEntry).fileName;
const chatScript = joined.find(({ name }) => name === 'chat');
const preloaded = [chatScript.fileName, ...chatScript.imports]
  .filter((file) => file !== newMain)
  .map((href) => ({ rel: 'modulepreload', href }));
const chatLinks = JSON.stringify([firstRequest, ...preloaded]);
index = index.replaceAll(main, newMain).replace(PLACE, `const chatLinks = ${chatLinks};`);
writeFileSync(`${folder}index.html`, index);
