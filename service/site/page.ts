import { FastifyInstance } from 'fastify';
import { createReadStream } from 'node:fs';
import { fileURLToPath } from 'node:url';

const FONT = '/inter.woff2';
const FONT_FILE = fileURLToPath(
  import.meta.resolve('@fontsource-variable/inter/files/inter-latin-opsz-normal.woff2'),
);

const STYLES = `
  @font-face { font-family: Inter; font-weight: 100 900; src: url(${FONT}); }
  :root {
    color-scheme: light dark;
    --text: light-dark(#2b2b28, #f5f5f4);
    --second: light-dark(#6b6861, #aaa6a1);
    --line: light-dark(#e7e6e3, #2b2b28);
    --box: light-dark(#f5f5f4, #22221f);
    background: light-dark(#fff, #1c1c19);
    color: var(--text);
    font: 14px/22px Inter, system-ui, sans-serif;
    -webkit-font-smoothing: antialiased;
  }
  body { max-width: 560px; margin: 0 auto; padding: 32px 20px 64px; overflow-wrap: anywhere; }
  h1 { margin: 56px 0 8px; font: 700 26px/34px Inter, system-ui, sans-serif; letter-spacing: -0.01em; }
  h2 { margin: 32px 0 12px; font-size: 15px; font-weight: 650; line-height: 20px; }
  p { margin: 0 0 12px; }
  a { color: light-dark(#006db6, #92d6f8); text-decoration: none; }
  a:hover { text-decoration: underline; }
  .home { color: inherit; font-size: 22px; font-weight: 700; letter-spacing: -0.04em; }
  .second { color: var(--second); }
  kbd, code { padding: 2px 6px; border: 1px solid var(--line); border-radius: 5px; background: var(--box);
    font: 500 13px/18px Inter, system-ui, sans-serif; }`;

/** A page that the service itself shows, in the colours that were chosen in the client. */
export const page = (title: string, content: string, head = '') => `<!doctype html>
<html lang="en">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <link rel="icon" href="/assets/icons/favicon.ico">
  <title>${title}</title>
  <style>${STYLES}</style>
  <script>
    try {
      const mode = localStorage.getItem('halvio-ui-theme-mode') ?? 'light';
      if (mode !== 'system') document.documentElement.style.colorScheme = mode;
    } catch {
      // Without storage the page has the default colours.
    }
  </script>
  ${head}
  <a class="home" href="/">halvio</a>
  <h1>${title}</h1>
  ${content}
</html>`;

export function pageFont(app: FastifyInstance): void {
  app.get(FONT, (_request, reply) =>
    reply.type('font/woff2').header('Cache-Control', 'max-age=86400').send(createReadStream(FONT_FILE)),
  );
}

/** The styles of pages with a form. */
export const FORM_STYLES = `<style>
  form { display: grid; gap: 16px; max-width: 360px; }
  label { display: grid; gap: 4px; font-weight: 550; }
  input { padding: 10px 12px; border: 1px solid var(--line); border-radius: 8px; background: var(--box);
    color: var(--text); font: inherit; }
  button { padding: 10px; border: 0; border-radius: 8px; background: light-dark(#2b2b28, #f5f5f4);
    color: light-dark(#fff, #1c1c19); font: inherit; font-weight: 600; cursor: pointer; }
  .quiet { border: 1px solid var(--line); background: none; color: var(--text); }
  .error { margin: 0; color: light-dark(#b3261e, #ffb4ab); }
</style>`;

/** More than any of the forms has. Reading thousands would keep everybody else waiting. */
const MOST_FIELDS = 20;

/** Lets pages of the service take what plain forms send. */
export function formBodies(pages: FastifyInstance): void {
  pages.addContentTypeParser(
    'application/x-www-form-urlencoded',
    { parseAs: 'string' },
    (_request, text, done) => {
      const fields = String(text).split('&', MOST_FIELDS).join('&');
      done(null, Object.fromEntries(new URLSearchParams(fields)));
    },
  );
}
