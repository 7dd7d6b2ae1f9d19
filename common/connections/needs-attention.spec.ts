import { expect, it } from 'vitest';

import { needsAttention } from './needs-attention';

const HOST = { orgId: 'host' };
const INVITED = { orgId: 'invited' };
const NO_RIGHT = { mayAccept: false, mayAcceptAmendments: false };
const initiate = { activity: 'Initiate', userOrgId: 'host' };
const accept = { activity: 'Accept', userOrgId: 'invited' };
const amendment = (amendmentStatus: string, proposedByOrgId: string) => ({
  amendmentStatus,
  proposedByOrgId,
});
const open = { externalOrgId: undefined, recipientEmail: 'ME@example.com' };
const active = { connectionStatus: 'Active' };

it.each([
  ['the host, before the invited org has accepted', {}, HOST, [initiate], [], false],
  ['the host, after it has', {}, HOST, [accept, initiate], [], true],
  ['a member of the host without the right', {}, { ...HOST, ...NO_RIGHT }, [accept, initiate], [], false],
  ['the invited org, until it has accepted', {}, INVITED, [initiate], [], true],
  ['the invited org, while its log is still unknown', {}, INVITED, [], [], false],
  ['the invited org, after it has accepted', {}, INVITED, [accept, initiate], [], false],
  ['another org of the invited person', {}, { orgId: 'third' }, [initiate], [], false],
  ['the invited person, whatever their rights', open, { orgId: 'third', ...NO_RIGHT }, [], [], true],
  ['the invited person in the host org', open, HOST, [], [], true],
  ['somebody else, before an org has taken it', { externalOrgId: undefined }, HOST, [accept], [], false],
  ['whoever decides what the other org proposes', active, HOST, [], [amendment('Proposed', 'invited')], true],
  ['whoever has proposed something', active, HOST, [], [amendment('Proposed', 'host')], false],
  ['nobody, once it is decided', active, HOST, [], [amendment('Accepted', 'invited')], false],
  [
    'nobody without the right',
    active,
    { ...HOST, ...NO_RIGHT },
    [],
    [amendment('Proposed', 'invited')],
    false,
  ],
  [
    'nobody after the end',
    { connectionStatus: 'Inactive' },
    HOST,
    [],
    [amendment('Proposed', 'invited')],
    false,
  ],
])('whether a connection waits for %s', (_, connection, viewer, activities, amendments, expected) => {
  const base = {
    orgId: 'host',
    externalOrgId: 'invited',
    recipientEmail: 'kaya@example.com',
    connectionStatus: 'Pending',
  };
  const person = { email: 'me@example.com', mayAccept: true, mayAcceptAmendments: true };
  expect(
    needsAttention({ ...base, ...connection }, { ...person, ...viewer }, { amendments, activities }),
  ).toBe(expected);
});
