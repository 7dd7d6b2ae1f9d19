import { FastifyInstance } from 'fastify';

/** What the sign-in page's footer leads to. The hosted service has the texts of its lawyers here. */
const PAGES = {
  'terms-of-use': 'Terms of Use',
  'terms-and-conditions': 'Terms & Conditions',
  'privacy-policy': 'Privacy Policy',
};

const page = (title: string) => `<!doctype html>
<html lang="en">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <title>${title}</title>
  <style>
    :root { color-scheme: light dark; font: 14px/22px system-ui, sans-serif; }
    body { max-width: 480px; margin: 64px auto; padding: 0 20px; }
  </style>
  <h1>${title}</h1>
  <p>This Halvio service runs on your own computer. Nobody offers it to you, so there is nothing to agree to,
  and what you enter stays in its data folder.</p>
</html>`;

export function legalPages(app: FastifyInstance): void {
  for (const [path, title] of Object.entries(PAGES)) {
    const html = page(title.replace('&', '&amp;'));
    app.get(`/${path}`, (_request, reply) => reply.type('text/html; charset=utf-8').send(html));
  }
}
