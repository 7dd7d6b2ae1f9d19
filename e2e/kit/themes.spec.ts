import { Page } from '@playwright/test';
import { globSync, readFileSync } from 'node:fs';

import { expect, test } from '../support/fixtures';

const FAMILIES = ['oriole', 'jay', 'mallard', 'goldfinch', 'flamingo', 'kingfisher', 'martin'];
const LIGHT_THEMES = ['sunshine', ...FAMILIES.map((family) => `${family}-light`)];
const DARK_THEMES = ['moonshine', ...FAMILIES.map((family) => `${family}-dark`)];

/** Pairs of text colours and the surfaces they are used on, without `--color-`. */
const SURFACES = ['surface-background', 'surface-flat', 'surface-muted', 'surface-elevated'];
const STATES = ['success', 'info', 'warning', 'error', 'highlight'];
const TINTS = ['blue', 'green', 'red', 'yellow', 'orange', 'pink', 'purple', 'teal'];
const READABLE: [texts: string[], grounds: string[]][] = [
  [['text-primary', 'text-secondary', 'text-link', 'text-link-hover'], SURFACES],
  [['text-primary'], ['surface-hover', 'surface-pressed', 'surface-highlight', 'background-text-selection']],
  [['text-secondary'], ['surface-hover']],
  [STATES.map((state) => `text-${state}`), SURFACES],
  [['text-placeholder', 'input-text'], ['input-background']],
  [['text-mention'], ['background-mention']],
  [['text-accent', 'text-primary'], ['background-selected']],
  [
    ['text-inverse', 'text-inverse-secondary'],
    ['background-tooltip', 'surface-flat-inverse'],
  ],
  ...['badge', 'badge-warning', 'badge-muted', ...TINTS, ...STATES].map((name): [string[], string[]] => [
    [`text-${name}`],
    [`background-${name}`],
  ]),
  ...['primary', 'secondary', 'muted', 'danger', 'positive'].map((name): [string[], string[]] => [
    [`button-${name}-text`],
    [`background-button-${name}`],
  ]),
];

/** The colours of channels and spaces, as icons. */
const PRESETS: typeof READABLE = [
  [
    Array.from({ length: 24 }, (_, preset) => `preset-${preset}`),
    [...SURFACES, 'surface-hover', 'surface-pressed', 'surface-selected'],
  ],
];

/**
 * Pairs with too little contrast. Transparent backgrounds are laid over that of the page, where most rows
 * are.
 */
function unreadable(page: Page, pairs: typeof READABLE, minimum: number): Promise<string[]> {
  return page.evaluate(
    ([themes, pairs, minimum]) => {
      const probe = document.body.appendChild(document.createElement('i'));
      const canvas = document.createElement('canvas').getContext('2d', { willReadFrequently: true });
      const read = (name: string) => {
        probe.style.backgroundColor = `var(--color-${name}, fuchsia)`;
        return getComputedStyle(probe).backgroundColor;
      };
      const luminance = (...layers: string[]) => {
        if (!canvas) {
          throw new Error('no canvas');
        }
        for (const color of layers) {
          canvas.fillStyle = color;
          canvas.fillRect(0, 0, 1, 1);
        }
        const [red = 0, green = 0, blue = 0] = Array.from(canvas.getImageData(0, 0, 1, 1).data, (channel) => {
          const value = channel / 255;
          return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
        });
        return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
      };
      return themes.flatMap((theme) => {
        probe.className = theme;
        const page = read('surface-background');
        return pairs.flatMap(([texts, grounds]) =>
          grounds.flatMap((ground) =>
            texts.flatMap((text) => {
              const behind = luminance(page, read(ground));
              const words = luminance(page, read(ground), read(text));
              const ratio = (Math.max(behind, words) + 0.05) / (Math.min(behind, words) + 0.05);
              return ratio < minimum ? [`${theme}: ${text} on ${ground} ${ratio.toFixed(2)}`] : [];
            }),
          ),
        );
      });
    },
    [[...LIGHT_THEMES, ...DARK_THEMES], pairs, minimum] as const,
  );
}

test('the built style sheet gives 16 complete themes in order and the palette', async ({ page, gallery }) => {
  await page.goto(`${gallery.url}/themes`);
  await expect(page.locator('figcaption')).toHaveText(
    [...LIGHT_THEMES, ...DARK_THEMES].map((theme) => `${theme} 399 variables`),
  );
  await expect(page.getByText('90 palette colours')).toBeVisible();
});

test('words are readable and icons are seen in every theme', async ({ page, gallery }) => {
  await page.goto(`${gallery.url}/themes`);
  await expect(page.locator('figure')).toHaveCount(16);
  expect(await unreadable(page, READABLE, 4.5)).toEqual([]);
  expect(await unreadable(page, PRESETS, 3)).toEqual([]);
});

test('no style of the client names a variable that no theme sets', async ({ page, gallery }) => {
  const sources = globSync('client/**/*.{ts,html,scss}').map((file) => readFileSync(file, 'utf8'));
  const used = sources.flatMap((source) =>
    Array.from(
      source.matchAll(/var\((--(?:color|brand|scheme|shadow|focus-ring|type|font|radius)-[\w-]*\w)[,)]/g),
      ([, name = '']) => name,
    ),
  );
  await page.goto(`${gallery.url}/themes`);
  await expect(page.locator('body')).toHaveClass('sunshine');
  const unknown = await page.evaluate(
    (names) => {
      const style = getComputedStyle(document.body);
      return names.filter((name) => !style.getPropertyValue(name));
    },
    Array.from(new Set(used)),
  );
  expect(used).toContain('--color-text-primary');
  expect(unknown).toEqual([]);
});

test('a part of the page can show the other mode of the same family', async ({ page, gallery }) => {
  await page.goto(`${gallery.url}/themes?theme=jay-dark`);
  await expect(page.locator('body')).toHaveClass('jay-dark');
  const grounds = await page.evaluate(() => {
    document.body.innerHTML =
      '<p class="theme-light"><i class="theme-dark"></i></p><b class="moonshine"></b>';
    return Array.from(document.querySelectorAll('p, i, b'), (part) =>
      getComputedStyle(part).getPropertyValue('--color-surface-background'),
    );
  });
  expect(grounds).toEqual(['#ebf1fc', '#050e1f', '#161613']);
});

test('a chosen theme shows in every window and stays', async ({ page, context, gallery }) => {
  const other = await context.newPage();
  await other.goto(`${gallery.url}/themes`);
  await page.goto(`${gallery.url}/themes`);
  await expect(other.locator('body')).toHaveClass('sunshine');

  await page.getByRole('button', { name: 'jay-dark' }).click();
  await expect(page.locator('body')).toHaveClass('jay-dark');
  await expect(other.locator('body')).toHaveClass('jay-dark');
  await page.reload();
  await expect(page.locator('body')).toHaveClass('jay-dark');

  await page.emulateMedia({ colorScheme: 'light' });
  await page.getByRole('button', { name: 'Follow the system' }).click();
  await expect(page.locator('body')).toHaveClass('jay-light');
  await page.emulateMedia({ colorScheme: 'dark' });
  await expect(page.locator('body')).toHaveClass('jay-dark');
});

test('the client starts whatever theme was stored', async ({ page, service }) => {
  await page.addInitScript(() => localStorage.setItem('halvio-ui-theme', 'jay dark'));
  await page.goto(service.url);
  await expect(page.locator('body')).toHaveClass('sunshine');
  await expect(page.getByRole('heading').first()).toBeVisible();
});
