import { ActiveRoomCall, CallRoom } from '@common/protocol/call-room-records';

import { startedAgoText, toRow, withWords } from './room-rows';

const NOW = Date.parse('2027-01-01T12:00:00Z');
const viewer = {
  userId: 'ann',
  now: NOW,
  showsVisitors: true,
  names: new Map([['ann', 'Ann']]),
  hasFace: (id: string) => id !== 'ghost',
};
const room: CallRoom = {
  id: 'r',
  name: ' Daily standup ',
  callType: 'VideoCall',
  createdByUserId: 'ann',
  createdDateTime: '',
  canManage: false,
};
const forBen: Partial<CallRoom> = { audienceEntries: [{ kind: 'User', id: 'ben', name: 'Ben' }] };
const anns = { ...viewer, userId: 'ben' };

it.each<[what: string, Partial<CallRoom>, Partial<typeof viewer>, summary: string, tooltip?: string]>([
  ['an open room', {}, {}, 'Everyone'],
  ['visitors', { allowVisitors: true }, {}, 'Everyone and visitors'],
  ['visitors who are switched off', { allowVisitors: true }, { showsVisitors: false }, 'Everyone'],
  ['the creator beside others', forBen, {}, 'Ben, You', 'Ben, You'],
  ['another creator', forBen, anns, 'Ben, Ann', 'Ben, Ann'],
  ['nobody whom the reader knows', { hiddenAudienceEntryCount: 2 }, {}, 'Restricted'],
  [
    'a tooltip with visitors',
    { hiddenAudienceEntryCount: 2, allowVisitors: true },
    {},
    'Restricted and visitors',
    'Restricted and visitors',
  ],
  [
    'places without their creator',
    { audienceEntries: [{ kind: 'Channel', id: 'c', name: 'design' }], hiddenAudienceEntryCount: 1 },
    {},
    '#design + 1 more',
    '#design, 1 you don’t have access to',
  ],
])('names in the audience %s', (_, fields, by, summary, tooltip) => {
  const row = toRow({ ...room, ...fields }, { ...viewer, ...by });
  expect([row.audienceSummary, row.audienceTooltip]).toEqual([summary, tooltip]);
});

it('counts everybody in a call, also those without a face', () => {
  const session = (...userIds: string[]) => ({
    id: 's',
    participants: userIds.map((userId) => ({ userId, participantStatus: 'Active' as const })),
  });
  const live = (call: Partial<ActiveRoomCall>) =>
    toRow(
      {
        ...room,
        activeCall: {
          currentParticipantCount: 5,
          startedDateTime: '2027-01-01T11:57:00Z',
          latestCallSessionId: 's',
          ...call,
        },
      },
      viewer,
    ).live;
  expect(live({ latestCallSession: session('ghost', 'ben', 'mara') })).toEqual({
    summary: 'Started 3 min ago',
    avatarUserIds: ['ben', 'mara'],
    extraParticipantCount: 3,
    participantsLabel: '5 people in call',
  });
  expect(live({ latestCallSession: { ...session('ben'), id: 'older' } })).toMatchObject({
    summary: '5 in call · started 3 min ago',
    avatarUserIds: [],
  });
});

it('tells when a call has started', () => {
  const texts = ['11:59:30', '11:01:00', '10:59:00', 'nonsense'].map((time) =>
    startedAgoText(`2027-01-01T${time}Z`, NOW),
  );
  expect(texts).toEqual(['just now', '59 min ago', '1 hr ago', 'just now']);
});

it('finds rooms by words of their name and audience, but none by the name that stands for a missing one', () => {
  const rows = [room, { ...room, name: '' }].map((one) => toRow(one, viewer));
  const found = (search: string) => withWords(rows, search).length;
  expect(['STANDUP  daily', 'untitled', 'everyone', ' ', 'daily call'].map(found)).toEqual([1, 0, 2, 2, 0]);
});
