import { TestBed } from '@angular/core/testing';

import { SessionStore } from '@client/core/session/session-store';
import { member, tokenFor } from '@client/core/session/testing/session-harness';

import { startSignedIn } from '../testing/signed-in-page';
import { PersonSettingsFacade } from './person-settings.facade';

const SETTINGS = 'person/settings';
const STORED = { arrowUpBehavior: 'Focus', pinnedOrgs: ['org-1'], ofAnotherClient: 7 } as const;

function start() {
  const page = startSignedIn();
  const settings = TestBed.inject(PersonSettingsFacade);
  return {
    ...page,
    settings,
    /** Answers what is waiting, all in the same way, and gives its method and body. */
    answer: async (body: object | null = null, status = 200) => {
      const requests = page.requests(SETTINGS);
      requests.forEach((request) => request.flush(body, { status, statusText: String(status) }));
      await page.pass();
      const [sent, ...others] = requests.map(({ request }) => [request.method, request.body as unknown]);
      others.forEach((other) => expect(other).toEqual(sent));
      return sent;
    },
  };
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('shows a change at once, and saves it only when the rest of the record is known', async () => {
  const { settings, answer, pass, feedback } = start();
  const saving = settings.updatePersonSettings({ enableReducedMotion: true }, 'Saved');
  await pass();
  expect(settings.enableReducedMotion()).toBe(true);
  await expect(answer(STORED)).resolves.toEqual(['GET', null]);
  await expect(answer()).resolves.toEqual(['PUT', { ...STORED, enableReducedMotion: true }]);
  await saving;
  expect(feedback.successes).toEqual(['Saved']);
  expect(settings.personSettings()).toEqual({ ...STORED, enableReducedMotion: true });
});

it('saves nothing when the record cannot be read', async () => {
  const { settings, answer, pass, feedback } = start();
  await answer(null, 500);
  const saving = settings.updatePersonSettings({ enableReducedMotion: true }, 'Saved');
  const failure = expect(saving).rejects.toMatchObject({ status: 500 });
  await pass();
  await answer(null, 500);
  await failure;
  await expect(answer()).resolves.toBeUndefined();
  expect(settings.enableReducedMotion()).toBe(false);
  expect(feedback.errors.map(({ message }) => message)).toEqual([
    'There was an error getting person settings.',
    'There was an error updating person settings.',
  ]);
});

it('reads the record again by itself when the service was in trouble', async () => {
  const { settings, answer, pass, feedback } = start();
  await answer(null, 429);
  await pass(1000);
  await answer(null, 500);
  await pass(2000);
  await expect(answer(STORED)).resolves.toEqual(['GET', null]);
  expect(settings.arrowUpBehavior()).toBe('Focus');
  expect(feedback.errors).toHaveLength(1);
});

it('lays a change over what another window has saved, even if no event told of it', async () => {
  const { settings, answer, pass } = start();
  await answer(STORED);
  void settings.updatePersonSettings({ enableReducedMotion: true }, 'Saved');
  await pass();
  const changedElsewhere = { ...STORED, arrowUpBehavior: 'Edit', pinnedOrgs: [] };
  await answer(changedElsewhere);
  await expect(answer()).resolves.toEqual(['PUT', { ...changedElsewhere, enableReducedMotion: true }]);
});

it('saves one change after the other, and takes back only the one that failed', async () => {
  const { settings, answer, pass } = start();
  await answer(STORED);
  const first = expect(settings.updatePersonSettings({ arrowUpBehavior: 'Edit' }, '')).rejects.toBeDefined();
  const second = settings.updatePersonSettings({ autoCompleteTodoGroups: true }, '');
  await pass();
  await answer(STORED);
  await expect(answer(null, 400)).resolves.toEqual(['PUT', { ...STORED, arrowUpBehavior: 'Edit' }]);
  await first;
  expect(settings.arrowUpBehavior()).toBe('Focus');
  expect(settings.autoCompleteTodoGroups()).toBe(true);
  await answer(STORED);
  await expect(answer()).resolves.toEqual(['PUT', { ...STORED, autoCompleteTodoGroups: true }]);
  await second;
});

it('leaves out an entry of a list that could not be saved when the next one is', async () => {
  const { settings, answer, pass } = start();
  await answer(STORED);
  const pin = (id: string) =>
    settings.updatePersonSettings(({ pinnedOrgs }) => ({ pinnedOrgs: [...(pinnedOrgs ?? []), id] }), '');
  const first = expect(pin('org-2')).rejects.toBeDefined();
  const second = pin('org-3');
  await pass();
  expect(settings.personSettings().pinnedOrgs).toEqual(['org-1', 'org-2', 'org-3']);
  await answer(STORED);
  await answer(null, 400);
  await first;
  await answer(STORED);
  await expect(answer()).resolves.toEqual(['PUT', { ...STORED, pinnedOrgs: ['org-1', 'org-3'] }]);
  await second;
  expect(settings.personSettings().pinnedOrgs).toEqual(['org-1', 'org-3']);
});

it('saves a change for whoever made it, also once somebody else is signed in', async () => {
  const { settings, answer, bus, requests, pass } = start();
  await answer(STORED);
  const session = TestBed.inject(SessionStore);
  const token = session.sessionToken();
  const saving = settings.updatePersonSettings({ arrowUpBehavior: 'Edit' }, '');
  await pass();
  const [reading] = requests(SETTINGS);
  session.hold({ sessionToken: tokenFor({ personId: 'ben' }), user: member('ben', { org_id: 'org-1' }) });
  bus.publish('ResetData');
  reading?.flush(STORED);
  await pass();
  const [writing] = requests(SETTINGS);
  expect(writing?.request.headers.get('Authorization')).toBe(`Bearer ${token}`);
  writing?.flush(null);
  await saving;
  expect(settings.personSettings()).toEqual({});
});

it('keeps the record through an outage, but saves only on top of a fresh one', async () => {
  const { settings, answer, bus, pass } = start();
  await answer(STORED);
  bus.publish('BackOnline');
  expect(settings.arrowUpBehavior()).toBe('Focus');
  void settings.updatePersonSettings({ enableReducedMotion: true }, '');
  await pass();
  const changedElsewhere = { ...STORED, timezone: 'Asia/Tokyo' };
  await answer(changedElsewhere);
  await expect(answer()).resolves.toEqual(['PUT', { ...changedElsewhere, enableReducedMotion: true }]);
});

it('takes in what other devices change', async () => {
  const { settings, answer, push } = start();
  await answer({ ...STORED, autoHideInactiveDmsDays: 30, enableReducedMotion: true });
  push({ type: 'PersonSettingsUpdated', enableReducedMotion: false, arrowUpBehavior: null });
  expect(settings.enableReducedMotion()).toBe(false);
  expect(settings.arrowUpBehavior()).toBe('Focus');
  expect(settings.personSettings().pinnedOrgs).toBeUndefined();
  expect(settings.autoHideInactiveDmsDays()).toBe(30);

  push({ type: 'PersonSettingsUpdated', autoHideInactiveDmsDays: null });
  await expect(answer({ autoHideInactiveDmsDays: null })).resolves.toEqual(['GET', null]);
  expect(settings.autoHideInactiveDmsDays()).toBeNull();
});
