import { TestBed } from '@angular/core/testing';

import { Org } from '@client/core/records/people-records';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { startSignedIn } from '@client/orgs/testing/signed-in-page';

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
  /** Answers the save that is under way, and gives what was sent. */
  const answer = async (status = 204) => {
    await page.pass();
    const [request, ...more] = page.requests('/orgs/org-1');
    expect(more).toEqual([]);
    request?.flush(null, { status, statusText: 'x' });
    await page.pass();
    return request?.request.body as Org | undefined;
  };
  return { ...page, orgs, settings, answer };
}

afterEach(() => vi.useRealTimers());

it('sends one save after another, each over what has been accepted and what others have changed', async () => {
  const { orgs, settings, answer, push } = await start();
  void settings.updateOrg({ name: 'Northwind Labs' });
  void settings.updateOrg({ titlesInChatDisplay: 'JobTitle' });
  push({ ...ORG, type: 'OrgUpdated', orgId: 'org-1', profileFieldEditPolicy: 'User' });
  expect((await answer())?.name).toBe('Northwind Labs');
  expect(await answer()).toMatchObject({
    name: 'Northwind Labs',
    titlesInChatDisplay: 'JobTitle',
    profileFieldEditPolicy: 'User',
  });
  expect(orgs.currentOrg()).toMatchObject({ name: 'Northwind Labs', titlesInChatDisplay: 'JobTitle' });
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
