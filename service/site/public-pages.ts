import { FastifyInstance } from 'fastify';

import { SHORTCUTS } from '../../common/shortcuts/shortcuts';
import { page, pageFont } from './page';

const LEGAL_TEXT = `<p>This Halvio service runs on your own computer. Nobody offers it to you, so there is nothing
  to agree to, and what you enter stays in its data folder.</p>`;

const keys = (accelerator: string) =>
  accelerator
    .replace('CmdOrCtrl', 'Ctrl (⌘ on a Mac)')
    .split('+')
    .map((key) => `<kbd>${key}</kbd>`)
    .join(' ');

const { createChannel, createMessage, documentation } = SHORTCUTS;
const shortcuts = [createChannel, createMessage, documentation].map(
  ({ description, browserKeys }) => `<tr><th>${description}</th><td>${keys(browserKeys)}</td></tr>`,
);

/**
 * The pages outside the client that it links to. On the hosted service they contain the legal texts and the
 * handbook.
 */
const PAGES: Readonly<Record<string, [title: string, content: string, head?: string]>> = {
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
  <table>${shortcuts.join('\n    ')}</table>
  <p class="second">In the desktop app the same keys work without Alt.</p>
  <h2 id="roles">Roles</h2>
  <table>
    <tr><th>Owners and admins</th><td>manage people, groups and settings</td></tr>
    <tr><th>Members</th><td>use all public spaces and channels</td></tr>
    <tr><th>Guests</th><td>see only what they are invited to</td></tr>
  </table>`,
    `<style>
    table { width: 100%; margin-bottom: 16px; border-collapse: collapse; }
    tr { border-top: 1px solid var(--line); }
    th { padding: 9px 16px 9px 0; font-weight: 400; text-align: start; }
    td { padding: 9px 0; text-align: end; white-space: nowrap; }
  </style>`,
  ],
};

export function publicPages(app: FastifyInstance): void {
  pageFont(app);
  for (const [path, [title, content, head]] of Object.entries(PAGES)) {
    const html = page(title, content, head);
    app.get(`/${path}`, (_request, reply) => reply.type('text/html; charset=utf-8').send(html));
  }
}
