import { composer } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { startChannel } from '../support/start-channel';

test('what is typed on after a channel was archived goes nowhere', async ({ openAs, service }) => {
  const { id, spaceId, ben } = await startChannel(service);
  const page = await openAs(undefined, `/${id}`);
  await composer(page).click();
  await page.keyboard.type('the code of the gate is ');
  await ben.send('POST', `api/v1/orgs/[org]/spaces/${spaceId}/channels/${id}/archive`);
  await expect(page).not.toHaveURL(new RegExp(id));
  await expect(composer(page)).toHaveText('');
  await page.keyboard.type('4711');
  await expect(composer(page)).toHaveText('');
});
