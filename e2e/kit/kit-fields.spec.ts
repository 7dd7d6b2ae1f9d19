import { findingsInBothThemes } from '../support/accessibility-findings';
import { compose } from '../support/compose';
import { expect, test } from '../support/parts';

test('the pages pass the accessibility check, with lists open too', async ({ page, show }) => {
  test.slow();
  await show('lists');
  await expect(page.getByRole('heading', { name: 'Lists' })).toBeVisible();
  expect(await findingsInBothThemes(page)).toEqual([]);

  await show('fields');
  await expect(page.getByRole('combobox', { name: 'Search for members' })).toBeVisible();
  expect(await findingsInBothThemes(page)).toEqual([]);

  const checkOpenList = async () => {
    await expect(page.getByRole('option').first()).toBeVisible();
    expect(await findingsInBothThemes(page, '.cdk-overlay-container')).toEqual([]);
  };
  for (const name of ['From', 'Space']) {
    await page.getByRole('button', { name }).click();
    await checkOpenList();
    await page.keyboard.press('Escape');
  }
  await page.getByRole('combobox', { name: 'Search for members' }).click();
  await page.keyboard.type('ann');
  await checkOpenList();
});

test.describe('fields', () => {
  test.beforeEach(({ show }) => show('fields'));

  test('a required field complains only once it was emptied and left', async ({ page }) => {
    const name = page.getByLabel('Name', { exact: true });
    const error = page.getByText('This field is required.');
    await name.focus();
    await name.blur();
    await expect(error).toBeHidden();

    await name.fill('Ann');
    await name.fill('');
    await name.blur();
    await expect(error).toBeVisible();
    await expect(name).toHaveAccessibleDescription('This field is required.');
    await name.fill('Ann');
    await expect(error).toBeHidden();
  });

  test('only the chosen one of several radio buttons has a mark', async ({ page }) => {
    const choices = page.getByRole('radiogroup', { name: 'Notify me about' }).getByRole('radio');
    const marks = () =>
      choices.evaluateAll((radios) => radios.map((radio) => getComputedStyle(radio, '::after').opacity));
    await expect.poll(marks).toEqual(['0', '1', '0']);

    // They are one stop for the Tab key, and the arrows choose among them.
    await choices.nth(1).focus();
    await page.keyboard.press('ArrowDown');
    await expect(choices.nth(2)).toBeFocused();
    await expect.poll(marks).toEqual(['0', '0', '1']);
    await page.keyboard.press('Tab');
    await expect(choices.and(page.locator(':focus'))).toHaveCount(0);
  });

  test('the clear button shows with the text, empties the field and keeps the focus there', async ({
    page,
  }) => {
    for (const name of ['Search people', 'Filter channels']) {
      const field = page.getByRole('searchbox', { name });
      const clear = field.locator('..').getByRole('button', { name: 'Clear' });
      await field.fill('release');
      await field.blur();
      await expect(clear).toHaveCSS('opacity', '1');
      await clear.click();
      await expect(field).toHaveValue('');
      await expect(field).toBeFocused();
      await field.blur();
      await expect(clear).toHaveCSS('opacity', '0');
    }
  });

  test('a password shows and hides', async ({ page }) => {
    const field = page.getByRole('textbox', { name: 'Password' });
    await field.focus();
    await page.getByRole('button', { name: 'Show password' }).click();
    await expect(field).toHaveAttribute('type', 'text');
    await expect(field).toBeFocused();
    await page.getByRole('button', { name: 'Hide password' }).click();
    await expect(field).toHaveAttribute('type', 'password');
  });
});

test.describe('lists', () => {
  test.beforeEach(({ show }) => show('lists'));

  test('a clipped name has a tooltip', async ({ page }) => {
    await page.getByRole('link', { name: 'people-who-look-after' }).hover();
    await expect(page.locator('.mat-mdc-tooltip')).toContainText('and-the-announcements');
  });

  test('a switch shows what its owner says, and hiding a row does not follow its link', async ({ page }) => {
    const mute = page.getByRole('checkbox', { name: 'Mute channel' });
    await mute.click();
    await expect(mute).toBeChecked();
    await page.getByText('Mute channel').click();
    await expect(mute).not.toBeChecked();

    await page.getByText('Hide me').hover();
    await page.getByRole('button', { name: 'Hide' }).click();
    await expect(page.getByText('Hide me')).toBeHidden();
    await expect(page).toHaveURL(/lists/);
  });

  test('a conversation follows new messages until one scrolls up by more than 30 px', async ({ page }) => {
    const log = page.getByRole('log');
    const distance = () => log.evaluate((e) => Math.round(e.scrollHeight - e.scrollTop - e.clientHeight));
    const add = page.getByRole('button', { name: 'Add a message' });
    /** Ends once the page has heard of it, as it always has when somebody clicks after scrolling. */
    const scrollUp = (by: number) =>
      log.evaluate(async (element, top) => {
        element.scrollBy(0, -top);
        await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      }, by);
    await add.click();
    await expect.poll(distance).toBe(0);

    await scrollUp(30);
    await add.click();
    await expect.poll(distance).toBe(0);

    await scrollUp(31);
    await expect.poll(distance).toBe(31);
    await add.click();
    await expect(log).toContainText('Message 15');
    expect(await distance()).toBeGreaterThan(31);
  });
});

test('a floating window comes back where it was left, and into a desk that shrinks', async ({
  page,
  show,
}) => {
  await show('lists');
  const window = page.getByText('Drag me');
  const desk = page.locator('.desk');
  /** How far the window lies from the desk's right and lower edges, in whole pixels. */
  const place = async () => {
    const [inner, outer] = [await window.boundingBox(), await desk.boundingBox()];
    if (!inner || !outer) {
      throw new Error('The window or its desk is not on the page.');
    }
    const right = outer.x + outer.width - inner.x - inner.width;
    const bottom = outer.y + outer.height - inner.y - inner.height;
    return `${Math.round(right)} ${Math.round(bottom)}`;
  };
  await desk.scrollIntoViewIfNeeded();
  await window.hover();
  const { x, y } = (await window.boundingBox()) ?? { x: 0, y: 0 };
  await page.mouse.down();
  await page.mouse.move(x + 200, y + 100, { steps: 5 });
  await page.mouse.up();
  const left = await place();
  await page.reload();
  await expect.poll(place).toBe(left);

  await page.getByRole('button', { name: 'Make the desk smaller' }).click();
  // Its edges may lie between two pixels, where no window ends.
  await expect.poll(place).toMatch(/^[01] [01]$/);
});

test.describe('selects', () => {
  test.beforeEach(({ show }) => show('fields'));

  test('"Select All" takes what the search shows and keeps the rest', async ({ page }) => {
    const filter = page.getByRole('button', { name: 'From' });
    await filter.click();
    const search = page.getByRole('combobox', { name: 'Search', exact: true });
    await expect(search).toBeFocused();
    await page.keyboard.type('mara okafor');
    await page.getByRole('option', { name: 'Mara Okafor', exact: true }).click();
    await search.fill('ida lind');
    const shown = page.getByRole('option');
    await expect(shown.first()).toContainText('Ida Lind');
    await page.getByRole('button', { name: 'Select All' }).click();
    await expect(search).toHaveValue('');

    await search.fill('mara okafor');
    await expect(page.getByRole('option', { name: 'Mara Okafor', exact: true })).toHaveAttribute(
      'aria-selected',
      'true',
    );
    await expect(shown.nth(1)).toHaveAttribute('aria-selected', 'false');
    await search.fill('ida lind');
    await page.getByRole('button', { name: 'Select All' }).click();
    await page.keyboard.press('Escape');
    await expect(page.getByRole('button', { name: 'Mara Okafor' })).toBeFocused();
  });

  test('arrows, Enter and Escape work, and typing filters where there is no search field', async ({
    page,
  }) => {
    const space = page.getByRole('button', { name: 'Space' });
    const options = page.getByRole('option');
    await space.press('Enter');
    await expect(options).toHaveCount(4);
    await page.keyboard.type('pr');
    await expect(page.getByText('filter: pr')).toBeVisible();
    await expect(options).toHaveCount(1);
    await page.keyboard.press('Backspace');
    await page.keyboard.press('Backspace');
    await expect(options).toHaveCount(4);

    await page.keyboard.press('ArrowUp');
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Enter');
    await expect(space).toHaveText('Company');
    await expect(options).toHaveCount(0);
    await expect(space).toBeFocused();

    await space.press('Enter');
    await expect(page.getByRole('option', { selected: true })).toHaveText('Company');
    await page.keyboard.press('Escape');
    await expect(options).toHaveCount(0);
    await expect(space).toHaveText('Company');
  });

  test('a long list opens where the choice is, and the arrows begin at its ends', async ({ page }) => {
    const owner = page.getByRole('button', { name: 'Owner' });
    const chosen = page.getByRole('option', { selected: true });
    await owner.press('Enter');
    await expect(chosen).toBeInViewport();
    await page.keyboard.press('End');
    await page.keyboard.press('Enter');
    await expect(owner).toHaveText('Ida Okafor 4999');
    await owner.press('Enter');
    await expect(chosen).toBeInViewport();
    // Only some rows are there, so screen readers are told which of how many this is.
    await expect(chosen).toHaveAttribute('aria-posinset', '5000');
    await expect(chosen).toHaveAttribute('aria-setsize', '5000');
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Enter');
    await expect(owner).toHaveText('Mara Okafor');
  });

  test('a chip in the field removes its value without opening the list', async ({ page }) => {
    await page.getByRole('button', { name: 'Remove Ben Okafor' }).click();
    await expect(page.getByRole('button', { name: 'Remove Ben Okafor' })).toBeHidden();
    await expect(page.getByRole('button', { name: 'Remove Ann Okafor' })).toBeVisible();
    await expect(page.getByRole('listbox')).toHaveCount(0);
  });
});

test.describe('the chip list', () => {
  test.beforeEach(({ show }) => show('fields'));

  test('chosen people become chips, Backspace takes one, Enter submits', async ({ page }) => {
    const field = page.getByRole('combobox', { name: 'Search for members' });
    const members = page.getByLabel('Members', { exact: true });
    const options = page.getByRole('option');
    await field.click();
    await page.keyboard.type('lind kof');
    await expect(options.first()).toContainText('Kofi Lind');
    await page.keyboard.press('Enter');
    await expect(members).toHaveText('Mara Okafor, Ben Okafor, Kofi Lind');
    await expect(options).toHaveCount(0);

    // A space offers everybody who isn't chosen yet.
    await page.keyboard.press('Space');
    await expect(options.first()).toContainText('Ann Keller');
    await options.first().click();
    await expect(members).toHaveText('Mara Okafor, Ben Okafor, Kofi Lind, Ann Keller');
    await expect(page.getByText('Please select up to 3 people')).toBeVisible();

    await page.keyboard.press('Backspace');
    await expect(members).toHaveText('Mara Okafor, Ben Okafor, Kofi Lind');
    await page.keyboard.press('Enter');
    await expect(page.getByLabel('Submitted')).toHaveText('Mara Okafor, Ben Okafor, Kofi Lind');
  });

  test('a choice made elsewhere joins the chips for good, and what was typed stays behind them', async ({
    page,
  }) => {
    const field = page.getByRole('combobox', { name: 'Search for members' });
    await field.click();
    await page.keyboard.type('nobody');
    await page.getByRole('button', { name: 'Add Noor' }).click();
    await expect(field.locator('.vyn-quill-chip')).toHaveText([/Mara Okafor/, /Ben Okafor/, /Noor Okafor/]);
    await expect(field).toContainText(/Noor Okafor.*nobody$/s);
    await field.press('ControlOrMeta+z');
    await expect(page.getByLabel('Members', { exact: true })).toHaveText(
      'Mara Okafor, Ben Okafor, Noor Okafor',
    );
  });

  test('who goes through the list keeps their place, and may close it, while people change', async ({
    page,
  }) => {
    const changePeople = () => page.getByRole('button', { name: 'Add Noor' }).dispatchEvent('click');
    const chosen = page.getByRole('option', { selected: true });
    await page.getByRole('combobox', { name: 'Search for members' }).click();
    await page.keyboard.press('Space');
    await expect(chosen).toBeVisible();
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('ArrowDown');
    await expect(page.getByRole('option').nth(2)).toHaveAttribute('aria-selected', 'true');
    const name = await chosen.innerText();
    await changePeople();
    await expect(page.getByLabel('Members', { exact: true })).toContainText('Noor');
    await expect(chosen).toHaveText(name, { useInnerText: true });

    await page.keyboard.press('Escape');
    await expect(chosen).toHaveCount(0);
    await changePeople();
    await expect(chosen).toHaveCount(0);
  });

  test('pasted chips bring nothing but the id of somebody on offer', async ({ page }) => {
    const field = page.getByRole('combobox', { name: 'Search for members' });
    await field.click();
    await field.evaluate((element) => {
      const attack = `<svg xmlns='http://www.w3.org/2000/svg' onload='document.title=&quot;attacked&quot;'/>`;
      const chip = (id: string) =>
        `<div class="vyn-quill-chip" data-id="${id}" data-value="Somebody" data-svg-icon="${attack}"
          data-status-svg="${attack}" svgIcon="${attack}" statusSvg="${attack}">Somebody</div>`;
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/html', chip('p3') + chip('stranger'));
      element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    });
    await expect(page.getByLabel('Members', { exact: true })).toHaveText(
      'Mara Okafor, Ben Okafor, Ann Okafor',
    );
    await expect(field.locator('svg')).toHaveCount(0);
    await expect(field).not.toContainText('Somebody');
    await expect(page).not.toHaveTitle('attacked');
  });
});

test('in a dialog, an open list closes before the dialog, by Escape and by a click beside it', async ({
  page,
  show,
}) => {
  await show('fields');
  await page.getByRole('button', { name: 'New channel' }).click();
  const dialog = page.getByRole('dialog');
  const people = dialog.getByRole('combobox', { name: 'Invite people' });
  const options = page.getByRole('option');
  await expect(people).toBeFocused();
  await page.keyboard.type('ida');
  await expect(options.first()).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(options).toHaveCount(0);

  for (const close of [() => page.keyboard.press('Escape'), () => page.mouse.click(4, 4)]) {
    await dialog.getByRole('button', { name: 'Section' }).click();
    await expect(options).toHaveCount(3);
    await close();
    await expect(options).toHaveCount(0);
  }
  await expect(dialog.getByLabel('Channel name')).toBeVisible();

  await page.keyboard.press('Escape');
  await expect(dialog).toHaveCount(0);
});

test('the keys of a word that is being composed choose and close nothing', async ({ page, show }) => {
  await show('fields');
  await page.getByRole('button', { name: 'From' }).click();
  const search = page.getByRole('combobox', { name: 'Search', exact: true });
  await expect(search).toBeFocused();
  await page.keyboard.press('ArrowDown');
  await compose(page, 'ma');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  await expect(search).toBeVisible();
  await expect(page.getByRole('option', { selected: true })).toHaveCount(0);
  await page.reload();

  await page.getByRole('button', { name: 'New channel' }).click();
  const dialog = page.getByRole('dialog');
  const name = dialog.getByLabel('Channel name');
  // The dialog gives it the focus only now.
  await expect(dialog.getByRole('combobox', { name: 'Invite people' })).toBeFocused();
  await name.focus();
  await compose(page, 'にほん');
  await page.keyboard.press('Escape');
  await expect(name).toBeVisible();
});
