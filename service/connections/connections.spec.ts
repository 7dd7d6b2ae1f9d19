/*
 * Takes two orgs through the life of a connection against a running service: invitation, terms,
 * changes, and the people who visit. Each test begins with a fresh service, four signed-in callers
 * and no visitors. The helpers share the variable id: invite sets it and at builds addresses from
 * it, so they speak of the connection invited last. connect brings an invitation to Active, and
 * admitYusuf then adds one person.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import type {
  ExternalConnectionActivity,
  ExternalConnectionAmendment,
  ExternalConnectionMembership,
  ExternalOrgUser,
} from '@common/protocol/connection-records';
import type { ExternalConnection } from '@common/protocol/org-records';
import type { Org, User, UserGroup } from '@common/protocol/people-records';

import { changeProfile } from '../people/users';
import { RunningService } from '../service';
import { TestCaller, signInForTest, startForTest } from '../testing';

const ORG = 'adminapi/v1/orgs/[org]';
const LIST = `${ORG}/externalConnections`;
const OPEN = 'adminapi/v1/externalConnections/unassociated';

const TERMS = {
  allowDirectMessages: false,
  allowFileUploads: true,
  allowNicknames: true,
  groupsThatCanJoin: 'SpecificUsers',
};

let service: RunningService;
/** Owner of the host, and a plain member there. */
let ann: TestCaller;
let mara: TestCaller;
/** Owner of the invited org, and a plain member there. */
let kaya: TestCaller;
let yusuf: TestCaller;
let id: string;

const at = (path = '') => `${LIST}/${id}${path}`;
const read = (caller: TestCaller) => caller.get<ExternalConnection>(at());
const status = async (answer: Promise<Response>) => (await answer).status;
const memberships = (caller: TestCaller) => caller.get<ExternalConnectionMembership[]>(at('/memberships'));
/**
 * The service lists decided proposals too, so only the open ones are kept; they stay oldest first.
 */
const proposals = async (caller: TestCaller) =>
  (await caller.get<ExternalConnectionAmendment[]>(at('/amendments'))).filter(
    ({ amendmentStatus }) => amendmentStatus === 'Proposed',
  );
/**
 * Acts on the oldest open proposal, as this caller sees it.
 */
const decide = async (caller: TestCaller, decision: 'accept' | 'reject' | 'retract') => {
  const [proposal] = await proposals(caller);
  return status(caller.send('POST', at(`/amendments/${proposal?.id}/${decision}`), {}));
};
const log = async (caller: TestCaller) =>
  (await caller.get<ExternalConnectionActivity[]>(at('/activity?top=20&skip=0'))).map(
    ({ activity }) => activity,
  );
const orgNames = async (caller: TestCaller) =>
  (await caller.get<Org[]>('adminapi/v1/orgs')).map(({ name }) => name);
/**
 * The empty array makes flatMap drop events about anything else, so tests can compare whole lists.
 */
const typesAt = ({ events }: Awaited<ReturnType<TestCaller['listen']>>) =>
  events.flatMap(({ type }) => (type.startsWith('ExternalConnection') ? type : []));
const visitors = async () =>
  (await ann.get<User[]>(`${ORG}/users`)).filter(({ isConnectedUser }) => isConnectedUser);

async function invite(terms: object = {}): Promise<Response> {
  const answer = await ann.send('POST', LIST, {
    recipientEmail: 'Kaya@Lantern.example',
    recipientOrgName: 'Lantern',
    reasonForConnection: '',
    discoveryRedirectUrl: `${service.url}/external-connection-authenticate?pr_number=7`,
    ...TERMS,
    ...terms,
  });
  // The new id is the last part of the Location header, and it replaces that of an earlier
  // invitation.
  id = answer.headers.get('Location')?.split('/').at(-1) ?? '';
  return answer;
}

/**
 * Keeps to the order the service demands: the invited person picks an org, that org accepts, the
 * host accepts last. Only the last answer is checked, since it can't be 204 unless the steps
 * before have worked.
 */
async function connect(terms: object = {}): Promise<void> {
  await invite(terms);
  await kaya.send('POST', `${OPEN}/${id}/associate`, { externalOrgId: kaya.orgId });
  await kaya.send('POST', at('/accept'), { ...TERMS, ...terms });
  expect(await status(ann.send('POST', at('/accept'), { ...TERMS, ...terms }))).toBe(204);
}

/**
 * The host proposes, the other org consents; adding somebody takes both.
 */
async function admitYusuf(): Promise<void> {
  await ann.send('POST', at('/memberships'), { userIds: [yusuf.userId] });
  expect(await decide(kaya, 'accept')).toBe(204);
}

beforeEach(async () => {
  service = await startForTest();
  ann = await signInForTest(service, 'ann@northwind.example');
  mara = await signInForTest(service, 'mara@northwind.example');
  kaya = await signInForTest(service, 'kaya@lantern.example', 'Lantern Studio');
  yusuf = await signInForTest(service, 'yusuf@lantern.example');
  // A new service already has one connection with one visitor. Ending it removes the visitor, but
  // the connection stays in the host's list as Inactive.
  const [seeded] = await ann.get<ExternalConnection[]>(LIST);
  expect(await visitors()).toHaveLength(1);
  await ann.send('DELETE', `${LIST}/${seeded?.id}`);
  expect(await visitors()).toEqual([]);
});
afterEach(() => service.close());

describe('an invitation', () => {
  it('goes by mail to the client’s own page only, whatever is in its address', async () => {
    expect((await invite()).status).toBe(204);
    const [mail] = (await (await fetch(`${service.url}/outbox.json`)).json()) as {
      to: string;
      link: string;
    }[];
    const link = new URL(mail?.link ?? '');
    expect(mail?.to).toBe('Kaya@Lantern.example');
    expect(Object.fromEntries(link.searchParams)).toMatchObject({
      pr_number: '7',
      externalConnectionId: id,
      orgId: ann.orgId,
      stytch_token_type: 'discovery',
    });
    // Another host with the right path is refused, and so is the service's own host with another
    // path.
    for (const discoveryRedirectUrl of [
      'https://evil.example/external-connection-authenticate',
      `${service.url}/login`,
    ]) {
      expect((await invite({ discoveryRedirectUrl })).status).toBe(400);
    }
    const packaged = `${service.url}/s/external-connection-authenticate`;
    expect((await invite({ discoveryRedirectUrl: packaged })).status).toBe(204);
    expect(await status(mara.send('POST', LIST, {}))).toBe(403);
  });

  it('is for the invited person alone until they choose one of their orgs', async () => {
    const socket = await kaya.listen();
    await invite();
    await expect
      .poll(() => socket.events)
      .toContainEqual(
        expect.objectContaining({ type: 'ExternalConnectionCreated', externalConnectionId: id }),
      );
    const waiting = (caller: TestCaller) => caller.get<ExternalConnection[]>(`${LIST}/needsAttention`);
    expect(await waiting(kaya)).toMatchObject([{ id }]);
    // Neither a colleague of the invited person nor the owner who sent the invitation has anything
    // to attend to.
    expect([await waiting(yusuf), await waiting(ann)]).toEqual([[], []]);
    const choose = (caller: TestCaller, externalOrgId = kaya.orgId) =>
      status(caller.send('POST', `${OPEN}/${id}/associate`, { externalOrgId }));
    expect((await kaya.send('GET', `${OPEN}/${id}`)).status).toBe(200);
    // A colleague is told that there is no such invitation, the host's owner that taking it is
    // forbidden, and the invited person that the host can't be its own partner.
    expect([await choose(yusuf), await choose(ann), await choose(kaya, ann.orgId)]).toEqual([404, 403, 400]);
    // Written straight through the service's context, so the session stays the same while the flag
    // changes.
    const asGuest = (isGuestUser: boolean) => changeProfile(service.context, kaya.userId, { isGuestUser });
    asGuest(true);
    expect(await choose(kaya)).toBe(403);
    asGuest(false);
    // The awaits run in order: the first choice fills the place of the invited org, the second
    // finds it taken.
    expect([await choose(kaya), await choose(kaya)]).toEqual([204, 409]);
    expect(await read(kaya)).toMatchObject({ externalOrgId: kaya.orgId, connectionStatus: 'Pending' });
    expect(await waiting(yusuf)).toEqual([]);
  });

  it('is nothing that plain members hear of, who later know the connection without any address', async () => {
    const socket = await mara.listen();
    await invite();
    const known = async () => (await mara.get<ExternalConnection[]>(LIST)).find((one) => one.id === id);
    expect([await status(mara.send('GET', at())), await known()]).toEqual([404, undefined]);
    await kaya.send('POST', `${OPEN}/${id}/associate`, { externalOrgId: kaya.orgId });
    await kaya.send('POST', at('/accept'), TERMS);
    await ann.send('POST', at('/accept'), TERMS);
    // The whole list is compared, so an earlier event, such as one about the invitation or the
    // first acceptance, would make this fail.
    await expect.poll(() => typesAt(socket)).toEqual(['ExternalConnectionAccepted']);
    for (const record of [await known(), await read(mara)]) {
      expect(record).toMatchObject({ connectionStatus: 'Active', externalOrg: { name: 'Lantern Studio' } });
      // Searching the whole JSON for the sign catches an address in any field, nested ones too.
      expect(JSON.stringify(record)).not.toContain('@');
    }
    expect(await read(ann)).toMatchObject({ recipientEmail: 'Kaya@Lantern.example' });
  });

  it('is accepted by the invited org, which can only close more, and then by the host', async () => {
    // TERMS says SpecificUsers, so the invited org's acceptance below narrows Everyone as well as
    // the uploads.
    await invite({ groupsThatCanJoin: 'Everyone' });
    const accept = (caller: TestCaller, terms: object = {}) =>
      status(caller.send('POST', at('/accept'), { ...TERMS, ...terms }));
    expect(await accept(ann)).toBe(409);
    await kaya.send('POST', `${OPEN}/${id}/associate`, { externalOrgId: kaya.orgId });
    // It is still too early for the host, the plain member lacks the right, and the last call
    // turns a setting from false to true that the invitation didn't offer.
    expect([
      await accept(ann),
      await accept(yusuf),
      await accept(kaya, { allowDirectMessages: true }),
    ]).toEqual([409, 403, 400]);
    expect(await status(kaya.send('GET', at('/externalOrgUsers')))).toBe(409);
    // Turning uploads off only closes something, so it passes; the second try comes after the org
    // has accepted.
    expect([await accept(kaya, { allowFileUploads: false }), await accept(kaya)]).toEqual([204, 409]);
    // The host has looked at the terms before the other org has changed them.
    expect([await accept(ann), await accept(ann, { allowFileUploads: false })]).toEqual([409, 204]);
    expect(await read(ann)).toMatchObject({ connectionStatus: 'Active', allowFileUploads: false });
    // Newest first: host, invited org, choice of the org, invitation. The refused attempts have
    // left nothing in the log.
    expect(await log(kaya)).toEqual(['Accept', 'Accept', 'Associate', 'Initiate']);
  });

  it('stays readable when it was declined or withdrawn', async () => {
    await invite();
    await kaya.send('POST', `${OPEN}/${id}/associate`, { externalOrgId: kaya.orgId });
    expect(await status(kaya.send('POST', at('/decline'), {}))).toBe(204);
    expect(await status(ann.send('POST', at('/accept'), TERMS))).toBe(409);
    await invite();
    expect(await status(ann.send('DELETE', at()))).toBe(204);
    expect(await status(kaya.send('POST', `${OPEN}/${id}/associate`, { externalOrgId: kaya.orgId }))).toBe(
      404,
    );
    // Newest first: the second invitation was withdrawn, the first declined, and the last is the
    // connection that beforeEach has ended.
    const list = await ann.get<ExternalConnection[]>(LIST);
    expect(list.map(({ connectionStatus }) => connectionStatus)).toEqual([
      'Inactive',
      'Declined',
      'Inactive',
    ]);
  });
});

describe('changes while two orgs are connected', () => {
  it('hold at once when they close something, and after the other org’s consent when they open it', async () => {
    await connect();
    const set = (caller: TestCaller, setting: string, value: unknown) =>
      status(caller.send('PUT', at(`/${setting}`), value));
    expect(await set(mara, 'allowFileUploads', false)).toBe(403);
    expect(await set(ann, 'allowFileUploads', 'no')).toBe(400);
    expect(await set(ann, 'allowFileUploads', false)).toBe(204);
    // Asking twice for the same opening must leave one proposal, which the list of one below
    // shows.
    await set(ann, 'allowDirectMessages', true);
    await set(ann, 'allowDirectMessages', true);
    expect(await read(kaya)).toMatchObject({ allowFileUploads: false, allowDirectMessages: false });
    expect(await proposals(kaya)).toMatchObject([
      { amendmentData: { changes: [{ setting: 'AllowDirectMessages', newValue: 'True' }] } },
    ]);
    expect(await kaya.get(`${LIST}/needsAttention`)).toMatchObject([{ id, amendments: [{}] }]);
    // The host can't accept its own proposal and the other org can't retract it; both refusals
    // leave it open, so the third call succeeds.
    expect([
      await decide(ann, 'accept'),
      await decide(kaya, 'retract'),
      await decide(kaya, 'accept'),
    ]).toEqual([403, 403, 204]);
    expect(await read(ann)).toMatchObject({ allowDirectMessages: true });
    // One acceptance writes both entries, and they share the amendment's id. The change counts as
    // the act of the org that proposed it, the approval as that of the org that agreed.
    const [approval, change] = await ann.get<ExternalConnectionActivity[]>(at('/activity?top=2'));
    expect([approval, change]).toMatchObject([
      { activity: 'AmendmentApproved', userOrgId: kaya.orgId, amendmentId: change?.amendmentId },
      { activity: 'SettingsChanged', userOrgId: ann.orgId, amendmentId: expect.any(String) },
    ]);

    await set(kaya, 'groupsThatCanJoin', 'Everyone');
    expect(await decide(ann, 'reject')).toBe(204);
    // A rejection doesn't bar the same wish from being proposed again.
    await set(kaya, 'groupsThatCanJoin', 'Everyone');
    await ann.send('DELETE', at());
    // The proposal was open when the connection ended, and it can't take effect any more.
    expect(await decide(ann, 'accept')).toBe(409);
    expect(await read(kaya)).toMatchObject({ groupsThatCanJoin: 'SpecificUsers' });
  });

  it('hold at once when both orgs want to open the same', async () => {
    await connect();
    const set = (caller: TestCaller) => status(caller.send('PUT', at('/allowDirectMessages'), true));
    // The first call makes a proposal; the second, from the other org, wants the same and so
    // counts as consent.
    expect([await set(kaya), await set(ann)]).toEqual([204, 204]);
    expect(await read(kaya)).toMatchObject({ allowDirectMessages: true });
    expect(await proposals(ann)).toEqual([]);
    expect((await log(ann)).slice(0, 2)).toEqual(['AmendmentApproved', 'SettingsChanged']);
  });

  it('are taken back with the setting, by whoever manages it in that org', async () => {
    await connect();
    const set = (caller: TestCaller, value: boolean) => caller.send('PUT', at('/allowDirectMessages'), value);
    await set(kaya, true);
    // The setting is false already, so this changes nothing, and the other org's proposal stays.
    await set(ann, false);
    expect(await proposals(ann)).toHaveLength(1);
    // The same value from the org that proposed takes its proposal back.
    await set(kaya, false);
    expect(await proposals(ann)).toEqual([]);
    expect(await read(ann)).toMatchObject({ allowDirectMessages: false });
  });

  it('tell only those of them who can do something about it', async () => {
    await connect();
    const [annSocket, maraSocket] = await Promise.all([ann.listen(), mara.listen()]);
    await kaya.send('PUT', at('/allowDirectMessages'), true);
    await kaya.send('PUT', at('/allowFileUploads'), false);
    // The proposal and the log entry come before the update, so either would show up here if plain
    // members got it.
    await expect.poll(() => typesAt(maraSocket)).toEqual(['ExternalConnectionUpdated']);
    await expect
      .poll(() => typesAt(annSocket))
      .toEqual([
        'ExternalConnectionAmendmentProposed',
        'ExternalConnectionActivityCreated',
        'ExternalConnectionUpdated',
      ]);
  });
});

describe('the people of a connection', () => {
  it('become users of the host when both orgs want it, and are out at once when one doesn’t', async () => {
    await connect();
    const candidates = await ann.get<ExternalOrgUser[]>(at('/externalOrgUsers'));
    expect(candidates.map(({ email }) => email)).toContain('yusuf@lantern.example');
    expect(await status(ann.send('POST', at('/memberships'), { userIds: [mara.userId] }))).toBe(400);
    await admitYusuf();
    expect(await orgNames(yusuf)).toEqual(['Lantern Studio', 'Northwind Labs']);
    const [visitor] = await visitors();
    expect(visitor).toMatchObject({
      fullName: 'Yusuf Demir',
      connectedUserAssociations: [{ externalConnectionId: id }],
    });
    const groups = await ann.get<UserGroup[]>(`${ORG}/userGroups`);
    expect(groups).toContainEqual(expect.objectContaining({ name: 'Lantern Studio Users', userCount: 1 }));

    // The same person once more, now with a session in the host org, next to the one in their own.
    const there = await signInForTest(service, 'yusuf@lantern.example', 'Northwind Labs');
    const socket = await there.listen();
    const opened = await ann.send('POST', LIST, {
      ...TERMS,
      recipientEmail: 'somebody@elsewhere.example',
      recipientOrgName: 'Elsewhere',
      discoveryRedirectUrl: `${service.url}/external-connection-authenticate`,
    });
    const otherId = opened.headers.get('Location')?.split('/').at(-1);
    expect((await there.get<ExternalConnection[]>(LIST)).map((one) => one.id)).toEqual([id]);
    expect(await status(there.send('GET', `${LIST}/${otherId}`))).toBe(404);

    const [membership] = await memberships(kaya);
    // Either org can end this alone; here it is the one the person comes from.
    expect(await status(kaya.send('DELETE', at(`/memberships/${membership?.id}`)))).toBe(204);
    await expect.poll(() => socket.events.at(-1)?.type).toBe('UserDeleted');
    // The session goes on in the person's own org.
    expect(await status(there.send('GET', LIST))).toBe(403);
    expect(await status(there.send('GET', 'adminapi/v1/orgs'))).toBe(200);
    expect(await orgNames(yusuf)).toEqual(['Lantern Studio']);

    await admitYusuf();
    // Whoever comes back gets their former user in the host again, not a second one.
    expect((await visitors()).map((user) => user.id)).toEqual([visitor?.id]);

    // Their new name is that of the visitor, too, unless they have chosen another one there.
    const rename = (lastName: string) =>
      yusuf.send('PATCH', `${ORG}/users/[user]`, { lastName, jobTitle: `${lastName}’s own` });
    const { jobTitle } = visitor ?? {};
    await rename('Aydin');
    // The name follows the person, the job title doesn't: it is still the one from before the
    // renaming.
    expect(await visitors()).toMatchObject([{ fullName: 'Yusuf Aydin', jobTitle }]);
    // The visitor's name now differs from the one at home, so the next renaming there must leave
    // it alone.
    changeProfile(service.context, visitor?.id ?? '', { firstName: 'Joe', fullName: 'Joe Aydin' });
    await rename('Kaya');
    expect(await visitors()).toMatchObject([{ fullName: 'Joe Aydin' }]);
    // Whoever has left their own org has to be added anew.
    const convert = (to: string) =>
      kaya.send('POST', `${ORG}/users/convert${to}GuestAccounts`, { userIds: [yusuf.userId] });
    // Becoming a guest at home ends the membership, and turning back doesn't restore it because
    // this connection admits only chosen people.
    await convert('To');
    expect(await memberships(ann)).toEqual([]);
    await convert('From');
    expect(await visitors()).toEqual([]);
  });

  it('are all who belong to the invited org by themselves, newcomers too, until only some may come', async () => {
    await connect({ groupsThatCanJoin: 'Everyone' });
    const names = async () => (await visitors()).map(({ firstName }) => firstName).toSorted();
    // Ann belongs to both orgs, and goes to the host with her own account.
    expect(await names()).toEqual(['Hana', 'Kaya', 'Yusuf']);
    const convert = (to: string) =>
      kaya.send('POST', `${ORG}/users/convert${to}GuestAccounts`, { userIds: [yusuf.userId] });
    await convert('To');
    expect(await names()).toEqual(['Hana', 'Kaya']);
    // With Everyone no new consent is needed, so the person is back by themselves, unlike under
    // SpecificUsers.
    await convert('From');
    expect(await names()).toEqual(['Hana', 'Kaya', 'Yusuf']);
    // This closes something and so holds without consent. Nobody was admitted one by one, so all
    // visitors go.
    await ann.send('PUT', at('/groupsThatCanJoin'), 'SpecificUsers');
    expect(await names()).toEqual([]);
  });

  it('can do in the host org what the connection allows', async () => {
    await connect({ allowDirectMessages: true });
    await admitYusuf();
    const there = await signInForTest(service, 'yusuf@lantern.example', 'Northwind Labs');
    const CHATS = 'api/v1/orgs/[org]/internalchats';
    const write = (caller: TestCaller, chat: string) =>
      status(
        caller.send('POST', `${CHATS}/${chat}/messages`, {
          body: [{ type: 'TextMessageBlock', text: 'Hi' }],
        }),
      );
    // Returns the whole answer rather than its status, because the chat's id is read from its
    // Location.
    const talk = (other: TestCaller) =>
      there.send('POST', CHATS, { type: 'Direct', memberUserIds: [other.userId] });
    const rename = () => status(there.send('PATCH', `${ORG}/users/[user]`, { nickname: 'Jo' }));
    const upload = (chat: string) =>
      status(there.send('POST', `${CHATS}/${chat}/files/initiate`, { fileName: 'a.txt', totalSize: 1 }));
    const chat = (await talk(ann)).headers.get('Location')?.split('/').at(-1) ?? '';
    expect([await write(there, chat), await write(ann, chat), await rename(), await upload(chat)]).toEqual([
      204, 204, 204, 200,
    ]);
    await ann.send('PUT', at('/allowFileUploads'), false);
    expect(await upload(chat)).toBe(403);
    await ann.send('PUT', at('/allowDirectMessages'), false);
    // The chat exists already, yet both sides are barred, the host's own member too, and no new
    // one can be started with somebody else.
    expect([await write(there, chat), await write(ann, chat), await status(talk(mara))]).toEqual([
      403, 403, 403,
    ]);
    // The invited org can close this for the host as well. The nickname set above is then hidden,
    // and no new one can be set.
    await kaya.send('PUT', at('/allowNicknames'), false);
    expect([(await visitors())[0]?.nickname, await rename()]).toEqual([undefined, 403]);
  });
});
