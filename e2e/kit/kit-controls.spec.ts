import { findingsInBothThemes } from '../support/accessibility-findings';
import { expect, test } from '../support/parts';

// A check of a whole page takes a while on a busy machine.
test.slow();

for (const name of ['controls', 'people', 'motion']) {
  test(`the ${name} page has no accessibility finding`, async ({ page, show }) => {
    await show(name);
    await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
    expect(await findingsInBothThemes(page)).toEqual([]);
  });
}

test('an open dialog has no accessibility finding', async ({ page, show }) => {
  await show('controls');
  for (const kind of ['Confirm danger', 'Dialog', 'Spotlight']) {
    await page.getByRole('button', { name: kind, exact: true }).click();
    const dialog = page.getByRole('dialog');
    await expect(dialog).toBeVisible();
    // While the dialog fades in, its colours can't be checked.
    await expect(dialog.locator('.mdc-dialog__container')).toHaveCSS('opacity', '1');
    expect(await findingsInBothThemes(page, '[role=dialog]'), kind).toEqual([]);
    await page.keyboard.press('Escape');
    await expect(dialog).toHaveCount(0);
  }
});

test('a confirmation answers by button, Escape and backdrop, and gives the focus back', async ({
  page,
  show,
}) => {
  await show('controls');
  const opener = page.getByRole('button', { name: 'Confirm', exact: true });
  const dialog = page.getByRole('dialog', { name: 'Leave the channel?' });
  const ways: [string, () => Promise<void>][] = [
    ['yes', () => dialog.getByRole('button', { name: 'Leave' }).click()],
    ['no', () => dialog.getByRole('button', { name: 'Cancel' }).click()],
    ['yes', () => dialog.getByRole('button', { name: 'Leave' }).press('Enter')],
    ['no', () => page.keyboard.press('Escape')],
    ['yes', () => dialog.getByRole('button', { name: 'Leave' }).click()],
    ['no', () => page.mouse.click(5, 5)],
  ];
  for (const [answer, close] of ways) {
    await opener.click();
    await expect(dialog).toHaveAccessibleDescription(/Somebody has to invite you again/);
    await close();
    await expect(page.getByText(`Answer: ${answer}`)).toBeVisible();
    await expect(dialog).toHaveCount(0);
    await expect(opener).toBeFocused();
  }
});

test('a double click on an opener leaves one open dialog', async ({ page, show }) => {
  await show('controls');
  for (const kind of ['Confirm', 'Dialog']) {
    const opener = page.getByRole('button', { name: kind, exact: true });
    await opener.scrollIntoViewIfNeeded();
    const box = await opener.boundingBox();
    await page.mouse.dblclick((box?.x ?? 0) + 10, (box?.y ?? 0) + 10);
    await expect(page.getByRole('dialog')).toHaveCount(1);
    await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
    await expect(page.getByRole('dialog')).toHaveCount(0);
  }
});

test('only a submit button submits its form', async ({ page, show }) => {
  await show('controls');
  await page.getByRole('button', { name: 'Plain button' }).click();
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Sent 1 times')).toBeVisible();
});

test('the highlight of a tab strip follows the chosen tab and its size', async ({ page, show }) => {
  await show('motion');
  const strip = page.locator('vyn-tab-group').first();
  const highlight = strip.locator('.selected-highlight');
  const expectOn = async (name: string) => {
    const tab = strip.getByRole('tab', { name });
    await expect(tab).toHaveAttribute('aria-selected', 'true');
    await expect
      .poll(async () => {
        const [mark, goal] = [await highlight.boundingBox(), await tab.boundingBox()];
        return mark && goal && Math.abs(mark.x - goal.x) + Math.abs(mark.width - goal.width);
      })
      .toBeLessThan(1.5);
  };
  await expectOn('Files');
  await strip.getByRole('tab', { name: 'People' }).click();
  await expectOn('People');
  // The pointer still rests on the tab, and doesn't cover the highlight.
  const row = strip.getByRole('tab', { name: 'People' }).locator('.interactive-overlay');
  await expect(row).toHaveCSS('background-color', 'rgba(0, 0, 0, 0)');
  await page.getByRole('button', { name: 'Longer first label' }).click();
  await expectOn('People');
  await page.keyboard.press('Shift+Tab');
  await strip.getByRole('tab', { name: 'People' }).press('Home');
  await page.keyboard.press('Enter');
  await expectOn('Messages and threads');
});

test('content collapses, and at once for who wants less motion', async ({ page, show }) => {
  for (const reducedMotion of ['no-preference', 'reduce'] as const) {
    await page.emulateMedia({ reducedMotion });
    await show('motion');
    const toggle = page.getByRole('button', { name: 'Toggle' });
    const contents = [page.getByText('Grows into place'), page.getByText('Fades', { exact: true })];
    for (const count of [0, 1, 0]) {
      await toggle.click();
      for (const content of contents) {
        await expect(content).toHaveCount(count);
      }
    }
  }
});

test('content that folds up takes no more keys or clicks', async ({ page, show }) => {
  await show('motion');
  const isInert = await page.getByTestId('collapse').evaluate(async (collapse) => {
    const content = collapse.querySelector<HTMLElement>('.vyn-collapse');
    document.querySelector('button')?.click();
    await Promise.resolve();
    return content?.isConnected && content.inert;
  });
  expect(isInert).toBe(true);
});

test('a swap that is overtaken ends on the newest content', async ({ page, show }) => {
  await show('motion');
  const next = page.getByRole('button', { name: 'Next' });
  const swap = page.getByTestId('swap');
  await next.click();
  await next.click();
  await expect(swap.getByText(/^Line/)).toHaveText(['Line 1', 'Line 2', 'Line 3']);
  await expect(swap.locator('.animating')).toHaveCount(0);
  await expect(swap.locator('.swap-content')).toHaveCSS('opacity', '1');
});

test('a submenu stays open while the pointer travels to it across another item', async ({ page, show }) => {
  await show('motion');
  await page.getByRole('button', { name: 'Snooze' }).click();
  const [today, later] = [
    page.getByRole('menuitem', { name: 'Today' }),
    page.getByRole('menuitem', { name: 'Later' }),
  ];
  const goal = page.getByRole('menuitem', { name: 'Four hours' });
  await today.hover();
  await expect(goal).toBeVisible();
  await later.hover({ position: { x: 140, y: 6 } });
  await goal.hover();
  await expect(goal).toBeVisible();

  await later.hover();
  await expect(page.getByRole('menuitem', { name: 'Next week' })).toBeVisible();
  await expect(goal).toBeHidden();
});
