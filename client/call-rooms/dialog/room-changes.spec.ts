import { AudienceEntry } from '@client/orgs/audience/audience-entry';
import { editableAudienceEntries } from '@client/orgs/audience/call-room-audience';
import { CallRoom } from '@common/protocol/call-room-records';

import { RoomForm, alternatives, changesOf, narrowingWarning, newRoomOf } from './room-changes';

const NONE = { spaceIds: [], channelIds: [], userGroupIds: [], userIds: [] };
const room: CallRoom = {
  id: 'r',
  name: 'Standup',
  callType: 'VideoCall',
  audience: { ...NONE, audienceType: 'Restricted', channelIds: ['design'], userIds: ['ben', 'secret'] },
  audienceEntries: [
    { kind: 'Channel', id: 'design', name: 'design' },
    { kind: 'User', id: 'ben', name: 'Ben' },
  ],
  createdByUserId: 'ann',
  createdDateTime: '',
  canManage: true,
};
const audience = editableAudienceEntries(room);
const form: RoomForm = { name: 'Standup', callType: 'VideoCall', audience, allowVisitors: false };
const person = (name: string): AudienceEntry => ({ kind: 'User', id: name, name, description: '' });

it.each<[what: string, Partial<RoomForm>, object]>([
  ['nothing', { name: ' Standup ', audience: audience.toReversed() }, {}],
  ['a name that was cleared', { name: ' ' }, { name: null }],
  ['the call type', { callType: 'AudioCall' }, { callType: 'AudioCall' }],
  ['everybody in place of a list', { audience: [] }, { audience: { ...NONE, audienceType: 'Org' } }],
  [
    'somebody new, and keeps whom the person can’t see',
    { audience: [...audience, person('mara')] },
    {
      audience: {
        ...NONE,
        audienceType: 'Restricted',
        channelIds: ['design'],
        userIds: ['ben', 'secret', 'mara'],
      },
    },
  ],
  ['visitors', { allowVisitors: true }, { allowVisitors: true }],
  ['no visitors while they are switched off', { allowVisitors: undefined }, {}],
])('a change sends %s', (_, fields, changes) => {
  expect(changesOf(room, { ...form, ...fields })).toEqual(changes);
});

it('makes a room without a name when that is blank', () => {
  expect(newRoomOf({ ...form, name: '  ', audience: [], allowVisitors: undefined })).toEqual({
    callType: 'VideoCall',
    audience: { ...NONE, audienceType: 'Org' },
  });
});

it('warns before people are shut out', () => {
  expect(narrowingWarning(room, audience)).toBeUndefined();
  expect(narrowingWarning(room, [])?.removed).toBe("#design, Ben, a person you don't have access to");
  const open = { ...room, audience: { audienceType: 'Org' } } as const;
  expect(narrowingWarning(open, [])).toEqual({
    message: expect.stringContaining('Only the people you pick'),
  });
});

it('joins names as a sentence does', () => {
  const said = [[], ['Ana'], ['Ana', 'Ben', 'Ops']].map((names) => alternatives(names.map(person)));
  expect(said).toEqual(['', 'Ana', 'Ana, Ben or Ops']);
});
