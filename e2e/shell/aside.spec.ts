import { expect, test } from '../support/parts';

const besideTheArrow = { position: { x: 2, y: 20 } };

test('an aside asks for what fits its row, and gives back only what it took itself', async ({
  page,
  show,
}) => {
  await show('layout');
  const asked = page.locator('output');
  const content = page.getByText('What the aside holds');
  await expect(content).toBeVisible();
  await expect(asked).toBeEmpty();

  await page.getByText('700 px').click();
  await expect(asked).toHaveText('collapsed, floating');
  await expect(page.getByText('Strip')).toBeVisible();
  await page.getByText('1000 px').click();
  await expect(asked).toHaveText('collapsed, floating, not floating, not collapsed');
  await expect(content).toBeVisible();

  // An aside that was collapsed by hand stays collapsed.
  await page.locator('.resize-bar').hover(besideTheArrow);
  await page.getByRole('button', { name: 'Collapse' }).click();
  await expect(content).toBeHidden();
  await page.getByText('700 px').click();
  await page.getByText('1000 px').click();
  await expect(asked).toHaveText(/not collapsed, collapsed$/);
});

test('a floating aside closes on a click elsewhere', async ({ page, show }) => {
  await show('layout');
  await page.getByText('500 px').click();
  const content = page.getByText('What the aside holds');
  await expect(page.locator('output')).toHaveText('floating');
  await content.click();
  await expect(content).toBeVisible();
  await page.getByText('The page').click({ position: { x: 20, y: 20 } });
  await expect(content).toBeHidden();
});

test('a collapsed aside shows itself to the pointer and can be pinned', async ({ page, show }) => {
  await show('layout');
  await page.locator('.resize-bar').hover(besideTheArrow);
  await page.getByRole('button', { name: 'Collapse' }).click();
  const content = page.getByText('What the aside holds');
  await expect(content).toBeHidden();

  await page.getByText('Strip').hover();
  await expect(content).toBeVisible();
  await page.getByText('The page').hover();
  await expect(content).toBeHidden();

  await page.getByText('Strip').hover();
  await page.getByRole('button', { name: 'Keep open' }).click();
  await page.getByText('The page').hover();
  await expect(page.locator('output')).toHaveText('collapsed, not collapsed');
  await expect(content).toBeVisible();
});

test('the width is kept within its bounds and for the next visit', async ({ page, show }) => {
  await show('layout');
  const aside = page.getByRole('complementary', { name: 'Details' });
  const bar = page.getByRole('separator', { name: 'Width' });
  const width = async () => (await aside.boundingBox())?.width;

  await bar.hover(besideTheArrow);
  await page.mouse.down();
  await page.mouse.move(10, 300, { steps: 3 });
  await page.mouse.up();
  await expect(bar).toHaveAttribute('aria-valuenow', '640');
  await bar.press('ArrowRight');
  await expect.poll(width).toBe(624);
  await page.reload();
  await expect.poll(width).toBe(624);
  await page.evaluate(() => localStorage.setItem('halvio-ui-gallery-aside-width', 'broad'));
  await page.reload();
  await expect.poll(width).toBe(300);
});
