import { askToJoin, createRoom, openAsVisitor } from '../support/call-room';
import { chatNamed } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { joiningTimes, median, ms, scriptTimer } from './measures';

const CHANGES = 30;
const LONGEST_MS = 16;
const JOINS = 5;

test('measures a change of speaker in a call of seven', async ({ page, gallery }) => {
  await page.goto(`${gallery.url}/call?people=7&cameras=1`);
  const pictures = page.locator('halvio-call video.has-picture');
  await expect(pictures).toHaveCount(6);
  const playing = await page.evaluateHandle(() =>
    [...document.querySelectorAll('video')].map((video) => [video, video.srcObject] as const),
  );

  const measure = await scriptTimer(page);
  const times: number[] = [];
  for (let change = 0; change < CHANGES; change++) {
    times.push(
      await measure(() => page.getByText('Next speaker').evaluate((button: HTMLElement) => button.click())),
    );
  }
  console.table({
    'script of a change of speaker, seven tiles': {
      median: ms(median(times)),
      longest: ms(Math.max(...times)),
    },
  });
  // No tile may have got a new element or a new stream.
  expect(
    await playing.evaluate((pairs) =>
      pairs.every(([video, stream]) => video.isConnected && video.srcObject === stream),
    ),
  ).toBe(true);
  expect(median(times)).toBeLessThan(LONGEST_MS);
});

test('measures the time from joining a call until the other picture moves', async ({ openAs, service }) => {
  const { id } = chatNamed(service, 'autumn-release');
  const [ann, ben] = await Promise.all([
    openAs(undefined, `/${id}`),
    openAs('ben@northwind.example', `/${id}`),
  ]);
  await ann.getByRole('button', { name: 'Call', exact: true }).click();
  await ann.getByRole('button', { name: 'Toggle Camera' }).click();
  await expect(ann.locator('halvio-call video')).toBeVisible();

  console.table({ 'from "Join Call" to the other picture': await joiningTimes(ben, JOINS) });
});

test('measures how many pictures a second a camera gives, with and without a blur', async ({
  openAs,
  service,
}) => {
  // Without a graphics chip the blurred picture may never come, and others wait to be measured.
  test.setTimeout(180_000);
  const { id } = chatNamed(service, 'autumn-release');
  const page = await openAs(undefined, `/${id}`);
  await page.getByRole('button', { name: 'Call', exact: true }).click();
  await page.getByRole('button', { name: 'Call settings' }).click();
  const settings = page.getByRole('dialog');
  const picture = settings.locator('video');
  const rate = () =>
    picture.evaluate(async (video: HTMLVideoElement, seconds) => {
      while (!video.currentTime) {
        await new Promise(requestAnimationFrame);
      }
      const shown = () => video.getVideoPlaybackQuality().totalVideoFrames;
      const before = shown();
      await new Promise((resolve) => setTimeout(resolve, seconds * 1000));
      return ((shown() - before) / seconds).toFixed(1);
    }, 5);

  const plain = await rate();
  await settings.getByRole('radio', { name: 'High blur' }).check({ force: true });
  await expect(picture).toBeHidden();
  await expect(picture).toBeVisible({ timeout: 120_000 });
  // Without a graphics chip a blur takes far more time than there is between two pictures.
  console.table({ 'pictures a second from the camera': { plain, blurred: await rate() } });
});

test('measures the time from letting a visitor in until they see the others', async ({
  openAs,
  service,
  takePage,
}) => {
  const roomId = await createRoom(service);
  const ann = await openAs('ann@northwind.example', `/?callRoom=${roomId}`);
  await ann.getByRole('button', { name: 'Join call' }).click();
  await ann.getByRole('button', { name: 'Toggle Camera' }).click();
  await expect(ann.locator('halvio-call video')).toBeVisible();
  const visitor = await takePage();
  await openAsVisitor(visitor, service, roomId);

  const times: number[] = [];
  for (let join = 0; join < JOINS; join++) {
    await askToJoin(visitor, 'Vera');
    const picture = visitor.evaluate(async () => {
      const others = 'halvio-call halvio-call-participant[aria-label="Ann Keller"] video';
      while (!document.querySelector<HTMLVideoElement>(others)?.currentTime) {
        await new Promise(requestAnimationFrame);
      }
      return Date.now();
    });
    const allow = ann.getByRole('button', { name: 'Allow Vera' });
    await allow.hover();
    const start = await allow.evaluate((button: HTMLElement) => {
      button.click();
      return Date.now();
    });
    times.push((await picture) - start);
    await visitor.getByRole('button', { name: 'Leave' }).click();
    await visitor.getByRole('button', { name: 'Ask again' }).click();
  }
  console.table({
    'from "Allow" to the first picture': {
      first: ms(times[0] ?? NaN),
      median: ms(median(times)),
      longest: ms(Math.max(...times)),
    },
  });
});
