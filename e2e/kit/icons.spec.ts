import { chooseMode } from '../support/accessibility-findings';
import { expect, test } from '../support/parts';

test('every shape of every icon shows in both themes', async ({ page, show }) => {
  await show('icons');
  await expect(page.getByRole('heading', { name: /^\d+ icons$/ })).toBeVisible();
  for (const mode of ['dark', 'light'] as const) {
    await chooseMode(page, mode);

    const hidden = await page.locator('vyn-icon svg').evaluateAll((drawings) => {
      const ground = getComputedStyle(document.body).backgroundColor;
      const paintOf = (shape: Element) => {
        const { width, height } = shape.getBoundingClientRect();
        const { fill, stroke } = getComputedStyle(shape);
        return width && height ? [fill, stroke].find((paint) => paint !== 'none') : undefined;
      };
      return drawings
        .filter((svg) => {
          const paints = [...svg.children].map(paintOf);
          return paints.includes(undefined) || paints.every((paint) => paint === ground);
        })
        .map((svg) => svg.getAttribute('title'));
    });
    expect(hidden, mode).toEqual([]);
  }
});

test('an icon takes the colour of the button around it', async ({ page, show }) => {
  await show('controls');
  const button = page.getByRole('button', { name: 'With icon' });
  const danger = page.locator('.vyn-danger').and(button);
  await expect(danger.locator('svg path')).toHaveCSS('fill', 'rgb(255, 255, 255)');
});
