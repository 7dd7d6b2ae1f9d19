import { FastifyInstance } from 'fastify';

import { SHORTCUTS } from '../../common/shortcuts/shortcuts';

const LEGAL_TEXT = `<p>This Halvio service runs on your own computer. Nobody offers it to you, so there is nothing
  to agree to, and what you enter stays in its data folder.</p>`;

const keys = (accelerator: string) =>
  accelerator
    .replace('CmdOrCtrl', 'Ctrl (⌘ on a Mac)')
    .split('+')
    .map((key) => `<kbd>${key}</kbd>`)
    .join(' ');

const shortcuts = Object.values(SHORTCUTS).map(
  ({ description, browserKeys }) => `<dt>${description}</dt><dd>${keys(browserKeys)}</dd>`,
);

/** What the client links to outside itself. The hosted service has its lawyers' texts and its handbook here. */
const PAGES = {
  'terms-of-use': ['Terms of Use', LEGAL_TEXT],
  'terms-and-conditions': ['Terms &amp; Conditions', LEGAL_TEXT],
  'privacy-policy': ['Privacy Policy', LEGAL_TEXT],
  downloads: [
    'Desktop app',
    `<p>This Halvio runs on your own computer, and the desktop app comes with it. Open it from Halvio's folder:</p>
  <p><kbd>npm run desktop</kbd></p>`,
  ],
  docs: [
    'Documentation',
    `<h2>Keys in the browser</h2>
  <dl>${shortcuts.join('\n    ')}</dl>
  <p>In the desktop app the same keys work without Alt.</p>`,
  ],
} as const;

const page = (title: string, content: string) => `<!doctype html>
<html lang="en">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <title>${title}</title>
  <style>
    :root { color-scheme: light dark; font: 14px/22px system-ui, sans-serif; }
    body { max-width: 480px; margin: 64px auto; padding: 0 20px; }
    dd { margin: 0 0 12px; }
    kbd { padding: 1px 6px; border: 1px solid #8886; border-radius: 4px; font: inherit; }
  </style>
  <h1>${title}</h1>
  ${content}
</html>`;

export function publicPages(app: FastifyInstance): void {
  for (const [path, [title, content]] of Object.entries(PAGES)) {
    const html = page(title, content);
    app.get(`/${path}`, (_request, reply) => reply.type('text/html; charset=utf-8').send(html));
  }
}
