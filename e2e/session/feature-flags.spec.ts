import { expect, test } from '../support/fixtures';
import { expectLive, signIn } from '../support/signed-in';

/** A browser opens six connections to a host, for all tabs together. */
const TABS = 7;

test('however many tabs are open, each of them works and follows the flags', async ({ page, service }) => {
  await signIn(page, service);
  const others = Array.from({ length: TABS - 1 }, () => page.context().newPage());
  const tabs = [page, ...(await Promise.all(others))];
  for (const tab of tabs) {
    await tab.goto(service.url);
    await expectLive(tab);
  }
  const toDos = tabs.map((tab) => tab.getByRole('button', { name: 'To Dos' }));
  for (const button of toDos) {
    await expect(button).toBeVisible();
  }
  service.context.flags.set('enable-todos', false);
  for (const button of toDos) {
    await expect(button).toBeHidden();
  }
});
