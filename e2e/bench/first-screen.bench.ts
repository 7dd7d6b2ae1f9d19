import { scriptsUntil, visitChat } from '../support/first-screen';
import { test } from '../support/fixtures';

const RELOADS = 15;

test('measures the way to the first screens', async ({ openAs, page, service }) => {
  const signIn = await scriptsUntil(page.getByLabel('Email address'), () =>
    page.goto(`${service.url}/login`),
  );

  const chat = await openAs();
  await visitChat(chat);
  await chat.addInitScript(() => {
    // The test reads every line of the log, which would take longer than much of what is measured.
    console.debug = () => undefined;
    const look = () => {
      if (document.querySelector('halvio-message')) {
        performance.mark('messages');
      } else {
        requestAnimationFrame(look);
      }
    };
    look();
  });
  const times: number[] = [];
  for (let count = 0; count < RELOADS; count++) {
    await chat.reload();
    await visitChat(chat);
    times.push(await chat.evaluate(() => performance.getEntriesByName('messages')[0]?.startTime ?? NaN));
  }
  const median = times.toSorted((a, b) => a - b)[RELOADS >> 1] ?? NaN;
  const reload = await scriptsUntil(chat.locator('halvio-message').first(), () => chat.reload());

  console.table({
    'sign-in page': { script: `${signIn.toFixed(0)} kB` },
    'reload of a chat': {
      script: `${reload.toFixed(0)} kB`,
      'until messages show': `${median.toFixed(0)} ms`,
    },
  });
});
