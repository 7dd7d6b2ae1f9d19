import { TestBed } from '@angular/core/testing';

import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { startSignedIn } from '@client/orgs/testing/signed-in-page';
import { Org } from '@common/protocol/people-records';

import { OrgSettingsFacade } from './org-settings.facade';

const ORG: Org = {
  id: 'org-1',
  name: 'Northwind',
  stytchOrgId: 'vendor-1',
  callRoomCreatorGroups: ['Members', 'SpecificUsers'],
  callRoomCreatorUserIds: ['ben'],
  fileLibraryManagerUserIds: ['ben'],
};

async function start() {
  const page = startSignedIn();
  const orgs = TestBed.inject(OrgsFacade);
  const settings = TestBed.inject(OrgSettingsFacade);
  const loading = orgs.loadOrgs();
  page.requests('/orgs')[0]?.flush([ORG]);
  await loading;
  /** Answers the save that is under way, after what the service has by then, and gives what was sent. */
  const answer = async (status = 204, stored: Partial<Org> = {}) => {
    await page.pass();
    const [reading, ...others] = page.requests('/orgs/org-1');
    reading?.flush({ ...ORG, ...stored });
    await page.pass();
    const [saving, ...more] = page.requests('/orgs/org-1');
    expect([reading?.request.method, ...others, saving?.request.method, ...more]).toEqual(['GET', 'PUT']);
    saving?.flush(null, { status, statusText: 'x' });
    await page.pass();
    return saving?.request.body as Org | undefined;
  };
  return { ...page, orgs, settings, answer };
}

afterEach(() => vi.useRealTimers());

it('sends one save after another, each over what the service has, and again if somebody was faster', async () => {
  const { orgs, settings, answer, feedback } = await start();
  void settings.updateOrg({ name: 'Northwind Labs' });
  void settings.updateOrg({ titlesInChatDisplay: 'JobTitle' });
  expect((await answer())?.name).toBe('Northwind Labs');
  const stored = { name: 'Northwind Labs', profileFieldEditPolicy: 'User' } as const;
  expect(await answer(412, { name: 'Northwind Labs' })).not.toHaveProperty('profileFieldEditPolicy');
  expect(await answer(204, stored)).toEqual({ ...ORG, ...stored, titlesInChatDisplay: 'JobTitle' });
  expect(feedback.errors).toEqual([]);
  expect(orgs.currentOrg()).toMatchObject({ name: 'Northwind Labs', titlesInChatDisplay: 'JobTitle' });
});

it('keeps what two admins change in the same lists at the same moment', async () => {
  const { orgs, settings, answer } = await start();
  void settings.updateCallRoomCreatorSettings(['Members', 'SpecificUsers', 'OrgAdmins'], ['mara'], []);
  const byOthers: Partial<Org> = {
    callRoomCreatorGroups: ['SpecificUsers'],
    callRoomCreatorUserIds: ['ben', 'lars'],
  };
  const both: Partial<Org> = {
    callRoomCreatorGroups: ['SpecificUsers', 'OrgAdmins'],
    callRoomCreatorUserIds: ['lars', 'mara'],
  };
  expect(await answer(204, byOthers)).toMatchObject(both);
  expect(orgs.currentOrg()).toMatchObject(both);
});

it('goes on after a refused save, without what was refused', async () => {
  const { orgs, settings, answer, feedback } = await start();
  const refused = expect(settings.updateOrg({ name: 'Refused' })).rejects.toBeDefined();
  void settings.updateForceNotificationSettings(['Members'], [], []);
  await answer(400);
  await refused;
  expect(await answer()).toMatchObject({ name: 'Northwind', forceNotificationUserGroups: ['Members'] });
  expect(orgs.currentOrg()?.name).toBe('Northwind');
  expect(feedback.errors.map(({ message }) => message)).toEqual(['Failed to update org']);
});

it('names single people only beside "specific users"', async () => {
  const { settings, answer } = await start();
  void settings.updateCallRoomCreatorSettings(['Members'], ['ben'], ['group']);
  const rooms = await answer();
  expect(rooms?.callRoomCreatorUserIds).toBeUndefined();
  expect(rooms?.callRoomCreatorUserGroupIds).toBeUndefined();
  void settings.updateFileLibraryManagerSettings(['OrgAdmins'], ['ben'], ['group']);
  expect(await answer()).toMatchObject({ fileLibraryManagerUserIds: [], fileLibraryManagerUserGroupIds: [] });
  void settings.updateForceNotificationSettings(['SpecificUsers'], ['ben'], ['group']);
  expect(await answer()).toMatchObject({
    forceNotificationUserIds: ['ben'],
    forceNotificationUserGroupIds: ['group'],
  });
});
