import { afterAll, beforeAll, describe, expect, it } from 'vitest';

import type {
  ExternalConnection,
  IdentityProvider,
  Integration,
  SecurityPolicy,
} from '@common/protocol/org-records';
import type { Org, User } from '@common/protocol/people-records';

import { authOrganization } from '../accounts/auth-records';
import { RunningService } from '../service';
import { TestCaller, signInForTest, startForTest } from '../testing';

const ORG = 'adminapi/v1/orgs/[org]';

let service: RunningService;
let ann: TestCaller;
let annInLantern: TestCaller;
let mara: TestCaller;
let kaya: TestCaller;
beforeAll(async () => {
  service = await startForTest();
  ann = await signInForTest(service, 'ann@northwind.example');
  annInLantern = await signInForTest(service, 'ann@northwind.example', 'Lantern Studio');
  mara = await signInForTest(service, 'mara@northwind.example');
  kaya = await signInForTest(service, 'kaya@lantern.example', 'Lantern Studio');
});
afterAll(() => service.close());

const names = (orgs: readonly Org[]) => orgs.map(({ name }) => name);

describe('the orgs of a person', () => {
  it('are their own and those that they visit', async () => {
    expect(names(await ann.get('adminapi/v1/orgs'))).toEqual(['Northwind Labs', 'Lantern Studio']);
    expect(names(await kaya.get('adminapi/v1/orgs'))).toEqual(['Lantern Studio', 'Northwind Labs']);
    expect(names(await kaya.get('adminapi/v1/orgs?excludeConnectedOrgs=true'))).toEqual(['Lantern Studio']);
    expect((await mara.send('GET', `adminapi/v1/orgs/${kaya.orgId}`)).status).toBe(404);
  });

  it('change for everybody, also for those who look at another one', async () => {
    const socket = await annInLantern.listen();
    const org = await ann.get<Org>(ORG);
    expect((await mara.send('PUT', ORG, org)).status).toBe(403);
    const changed = { ...org, name: 'Northwind', zibUserId: ann.userId, callRoomCreatorGroups: ['Members'] };
    expect((await ann.send('PUT', ORG, changed)).status).toBe(204);
    await expect
      .poll(() => socket.events)
      .toContainEqual(
        expect.objectContaining({
          type: 'OrgUpdated',
          orgId: ann.orgId,
          name: 'Northwind',
          callRoomCreatorGroups: ['Members'],
          callRoomCreatorUserGroupIds: null,
          forceNotificationUserIds: [],
        }),
      );
    // Clients send how they have changed a list, so they must see the same one everywhere.
    const { id: orgId, ...stored } = await ann.get<Org>(ORG);
    const told = socket.events.find(({ type }) => type === 'OrgUpdated');
    expect(told).toEqual({ ...stored, orgId, type: 'OrgUpdated', uuid: told?.['uuid'] });
    // Clients can't change the org's own bot.
    expect(stored.zibUserId).toBe(org.zibUserId);
    await ann.send('PUT', ORG, org);
  });
});

it('lets no admin undo what another one has changed in the same moment', async () => {
  for (const path of [ORG, `${ORG}/securityPolicy`]) {
    const read = await ann.send('GET', path);
    const [record, version] = [await read.json(), read.headers.get('ETag') ?? ''];
    const save = (ifMatch: string) => ann.send('PUT', path, record, { 'If-Match': ifMatch });
    const first = await save(version);
    expect([first.status, (await save(version)).status]).toEqual([204, 412]);
    expect((await save(first.headers.get('ETag') ?? '')).status).toBe(204);
  }
  // Lists tell the same version.
  const [org] = await ann.get<Org[]>('adminapi/v1/orgs');
  expect((await ann.send('PUT', ORG, org, { 'If-Match': org?.rowVersion ?? '' })).status).toBe(204);
});

describe('the way in to an org', () => {
  const save = async (changes: Partial<SecurityPolicy>, admin = ann) => {
    const policy = await ann.get<SecurityPolicy>(`${ORG}/securityPolicy`);
    return (await admin.send('PUT', `${ORG}/securityPolicy`, { ...policy, ...changes })).status;
  };
  const provider = (config: Partial<IdentityProvider['config']>) => ({
    id: '',
    displayName: 'Northwind ID',
    type: 'OIDC',
    config: { clientId: 'halvio', authority: 'https://id.northwind.example', ...config },
  });

  it('is never closed to everybody', async () => {
    expect(await save({ allowPassword: false })).toBe(400);
    expect(await save({ mfaRequired: true, mfaMethods: [] })).toBe(400);
    expect(await save({ allowPassword: false, allowSso: true })).toBe(400);
    expect(await save({ inactivityRevokeMinutes: 60 })).toBe(204);
  });

  it('is closed only by somebody who has come by another one', async () => {
    const byGoogle = await signInForTest(service, 'ann@northwind.example', 'Northwind Labs', 'google_oauth');
    expect(await save({ allowPassword: false, allowGoogleOauth: true })).toBe(400);
    expect(await save({ allowGoogleOauth: true })).toBe(204);
    expect(await save({ allowPassword: false }, byGoogle)).toBe(204);
    // Whoever came in before can still change what closes nothing.
    expect(await save({ inactivityRevokeMinutes: 60 })).toBe(204);
    expect(await save({ allowPassword: true, allowGoogleOauth: false })).toBe(204);
  });

  it('is the same for guests until they have rules of their own, and once these are gone', async () => {
    const guestMethods = () =>
      authOrganization(service.context, ann.orgId).trusted_metadata.allowed_auth_methods_for_guest_users;
    expect(await save({ hasGuestLoginOverrides: true, allowPasswordForGuestUsers: false })).toBe(204);
    expect(guestMethods()).toBe('password');
    expect(await save({ allowGoogleOauthForGuestUsers: true })).toBe(204);
    expect(guestMethods()).toBe('google_oauth');
    const none = { allowPasswordForGuestUsers: undefined, allowGoogleOauthForGuestUsers: undefined };
    expect(await save({ hasGuestLoginOverrides: false, ...none })).toBe(204);
    expect(guestMethods()).toBe('password');
    expect(await ann.get(`${ORG}/securityPolicy`)).not.toHaveProperty('allowPasswordForGuestUsers');
  });

  it('can be a provider, whose secret only the service knows', async () => {
    expect((await mara.send('GET', `${ORG}/identityProviders`)).status).toBe(403);
    const created = await ann.send('POST', `${ORG}/identityProviders`, provider({ clientSecret: 's3cret' }));
    const address = `${ORG}/identityProviders/${created.headers.get('Location')?.split('/').at(-1)}`;
    const stored = await ann.get<IdentityProvider>(address);
    expect(
      JSON.stringify(stored) + JSON.stringify(service.context.db.all('SELECT * FROM identity_providers')),
    ).not.toContain('s3cret');
    const secret = () =>
      service.context.secrets.decrypt(
        service.context.db.get<{ client_secret: string }>(
          'SELECT client_secret FROM identity_providers WHERE id = ?',
          stored.id,
        )?.client_secret ?? '',
      );
    expect((await ann.send('PUT', address, provider({ clientId: 'other' }))).status).toBe(204);
    expect(secret()).toBe('s3cret');
    await ann.send('PUT', address, provider({ clientSecret: 'newer' }));
    expect(secret()).toBe('newer');
    expect((await ann.send('POST', `${ORG}/identityProviders`, provider({}))).status).toBe(400);

    // Its address leads to the login of the provider, and back to the client.
    expect(stored.config.applicationLoginUri).toContain(service.url);
    expect(await (await fetch(stored.config.applicationLoginUri ?? '')).text()).toContain('Northwind ID');
    expect(await save({ allowSso: true })).toBe(204);
    const bySso = await signInForTest(service, 'ann@northwind.example', 'Northwind Labs', 'sso', stored.id);
    expect(await save({ allowPassword: false }, bySso)).toBe(204);
    expect((await ann.send('DELETE', address)).status).toBe(400);
    expect(await save({ allowPassword: true, allowSso: false })).toBe(204);
    expect((await ann.send('DELETE', address)).status).toBe(204);
  });
});

describe('what the stores load at the start', () => {
  it('tells both sides of a connection, and whose app a bot is', async () => {
    const [seen] = await ann.get<ExternalConnection[]>(`${ORG}/externalConnections`);
    const [other] = await kaya.get<ExternalConnection[]>(`${ORG}/externalConnections`);
    expect(seen).toEqual(other);
    expect(seen).toMatchObject({
      connectionStatus: 'Active',
      org: { id: ann.orgId },
      externalOrgId: kaya.orgId,
    });

    const [app] = await ann.get<Integration[]>(`${ORG}/integrations`);
    const bot = await ann.get<User>(`${ORG}/users/${app?.botUser?.userId}`);
    expect(bot).toMatchObject({ userType: 'IntegrationBot', fullName: app?.botUser?.name });
  });

  it('pages through the custom emoji, which only those may add whom the org names', async () => {
    const imageData = 'data:image/gif;base64,R0lGODlhAQABAIAAAExpcf8AACH5BAUAAAAALAAAAAABAAEAAAICTAEAOw==';
    const add = (caller: TestCaller, name: string) =>
      caller.send('POST', `${ORG}/emojis/custom`, { name, imageData });
    expect((await add(mara, 'wave-2')).status).toBe(403);
    expect([
      (await add(ann, 'Wave')).status,
      (await add(ann, 'wave-2')).status,
      (await add(ann, 'wave-2')).status,
    ]).toEqual([400, 204, 409]);

    const page = await mara.send('GET', `${ORG}/emojis/custom/images?top=30&skip=3`);
    expect(page.headers.get('X-Total-Count')).toBe('4');
    expect(await page.json()).toMatchObject([{ name: 'zib' }]);
    const emojis = await mara.get<{ id: string; name: string }[]>(`${ORG}/emojis/custom/images`);
    const emoji = emojis.find(({ name }) => name === 'wave-2');
    const image = await mara.send('GET', `${ORG}/emojis/custom/${emoji?.id}/image`);
    expect(image.headers.get('Content-Type')).toBe('image/gif');

    const path = `${ORG}/emojis/custom/${emoji?.id}`;
    await ann.send('PATCH', path, { name: 'wave-3' });
    expect(await mara.get(path)).toMatchObject({ name: 'wave-3', formerNames: ['wave-2'] });
    expect((await add(ann, 'wave-2')).status).toBe(204);
    expect(await mara.get(path)).toMatchObject({ name: 'wave-3', formerNames: [] });
  });
});
