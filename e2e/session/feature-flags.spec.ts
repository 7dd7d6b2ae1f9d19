import { Request } from '@playwright/test';

import { expect, test } from '../support/fixtures';
import { expectLive, signIn } from '../support/signed-in';

test('an open page follows the flags without keeping a request open, since all tabs share six', async ({
  page,
  service,
}) => {
  const running = new Set<Request>();
  page.on('request', (request) => running.add(request));
  page.on('requestfinished', (request) => running.delete(request));
  page.on('requestfailed', (request) => running.delete(request));
  await signIn(page, service);
  await page.goto(service.url);
  await expectLive(page);
  const toDos = page.getByRole('button', { name: 'To Dos' });
  await expect(toDos).toBeVisible();
  service.context.flags.set('enable-todos', false);
  await expect(toDos).toBeHidden();
  await expect.poll(() => [...running].map((request) => request.url())).toEqual([]);
});
