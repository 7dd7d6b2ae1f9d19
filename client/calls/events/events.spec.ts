/*
 * Checks the texts about a call, the places in the grid, the comparison of devices and the reading
 * of reactions. The cases are mostly tables, whose columns are the arguments followed by the
 * expected result. Small builders make the sessions and participants, so that each case shows only
 * what matters to it.
 */
import { CallParticipantStatus, CallSession } from '@common/protocol/call-records';

import { CallParticipant } from '../port/call-port';
import { CallHelpers } from './call-helpers';
import { CallReactionReader } from './call-reaction-reader';
import { getCallStatusBody, getCallStatusDescription, getParticipantNameString } from './call-status';

/**
 * An id that isn't here, such as `stranger`, belongs to somebody without a known name.
 */
const NAMES = new Map([
  ['ann', 'Ann'],
  ['ben', 'Ben'],
  ['cem', 'Cem'],
  ['dora', 'Dora'],
]);

/**
 * Participants keep the order in which they are written. Only `dora` is an invitee. Seconds above
 * 59 carry over into the next minute, so 61 ends the call at 10:01:01.
 */
const ended = (participants: Record<string, CallParticipantStatus>, seconds = 59): CallSession => ({
  id: 'session',
  halvioCallId: 'call',
  currentParticipantCount: 0,
  participants: Object.entries(participants).map(([userId, participantStatus]) => ({
    userId,
    participantStatus,
    isInvitee: userId === 'dora',
  })),
  startedDateTime: '2027-01-04T10:00:00.000Z',
  endedDateTime: new Date(Date.UTC(2027, 0, 4, 10, 0, seconds)).toISOString(),
});

describe('what became of a call', () => {
  // The reader is `ann` in each case, and the caller too unless a fourth entry names another. In
  // the third case `dora` doesn't count as an invitee: one of two members missed the call, which
  // is all but one.
  it.each([
    [
      ended({ ann: 'Left', ben: 'Rejected', cem: 'Rejected' }),
      'declined',
      'Ben and Cem declined the call from you.',
    ],
    [ended({ ann: 'Left', ben: 'Rejected', cem: 'Missed' }), 'ended', 'You were in a call for 59 secs.'],
    [ended({ ann: 'Left', ben: 'Missed', dora: 'Left' }), 'missed', 'Ben missed the call from you.'],
    [ended({ ann: 'Rejected', ben: 'Left' }, 61), 'declined', 'You declined the call from Ben.', 'ben'],
    [ended({ ben: 'Left' }, 61), 'ended', 'Ben was in a call for 1 min 1 sec.'],
    [
      ended({ ben: 'Left', ann: 'Left', cem: 'Left' }, 120),
      'ended',
      'You, Ben, and Cem were in a call for 2 mins.',
    ],
    [{ ...ended({ ben: 'Active', ann: 'Left' }), endedDateTime: null }, 'happening', 'Ben is in a call.'],
    [ended({ stranger: 'Left' }), 'ended', ''],
  ])('%#: Call %s', (session, title, body, caller = 'ann') => {
    expect(getCallStatusDescription(session)).toBe(`Call ${title}`);
    expect(getCallStatusBody(session, NAMES, 'ann', caller)).toBe(body);
  });

  it('counts the names that it leaves out', () => {
    const participants = ended({ ben: 'Left', cem: 'Left', dora: 'Left', ann: 'Left' }).participants ?? [];
    // Four names are known, and two of them are written out. "You" leads although `ann` comes last
    // in the session.
    expect(getParticipantNameString(participants, NAMES, 'ann')).toBe('You, Ben, and 2 others');
  });
});

describe('the places in the grid', () => {
  // The columns after the title are the previous ids, the candidates, the capacity, the ranks and
  // the expected places. In the second case `b` has no rank and counts as -1, so `d`, `c` and `a`
  // are chosen and `d` moves into the place of `b`. A capacity of -1 is treated as 0.
  it.each([
    ['keeps everybody’s place', ['a', 'b'], ['b', 'a'], 2, { b: 5 }, ['a', 'b']],
    [
      'gives a speaker the place of whom it displaces',
      ['a', 'b', 'c'],
      ['a', 'b', 'c', 'd'],
      3,
      { a: 1, c: 2, d: 3 },
      ['a', 'd', 'c'],
    ],
    ['fills up at the end', ['a'], ['c', 'a', 'b'], 3, { b: 1 }, ['a', 'b', 'c']],
    ['drops who has left', ['a', 'b'], ['b'], 4, {}, ['b']],
    ['has room for nobody', ['a'], ['a'], -1, {}, []],
  ])('%s', (_, previous, candidates, capacity, rank, slots) => {
    expect(CallHelpers.assignGridSlots(previous, candidates, capacity, rank)).toEqual(slots);
  });
});

it.each([
  ['', 'default', true],
  [undefined, 'default', true],
  ['camera-1', 'camera-1', true],
  ['camera-1', undefined, false],
])('the devices %j and %j are the same: %s', (first, second, isSame) => {
  expect(CallHelpers.isSameDevice(first, second)).toBe(isSame);
});

describe('CallReactionReader', () => {
  // The cast allows a participant with just the two fields that the reader looks at.
  const showing = (userId: string, reaction: CallParticipant['reaction']) =>
    ({ userId, reaction }) as CallParticipant;
  const wave = (reaction_id: string, image_url?: string) =>
    ({ type: 'emoji', emoji_code: ':wave:', custom: { reaction_id, image_url } }) as const;

  it('reports each reaction once, in the order of the participants', () => {
    // Both reads have to use the same reader, since it remembers the reported ids itself.
    const reader = new CallReactionReader('https://halvio.example');
    const participants = [
      showing('ann', wave('1')),
      showing('ben', { type: 'raise-hand', emoji_code: ':raised_hand:', custom: { reaction_id: '2' } }),
      showing('cem', { type: 'lower-hand', custom: { reaction_id: '3' } }),
      showing('dora', { type: 'emoji', custom: { reaction_id: '4' } }),
    ];
    // Nothing comes from `dora`, whose reaction has no emoji code. Lowering a hand needs none, so
    // `cem` is reported.
    expect(reader.read(participants, () => undefined)).toEqual([
      { kind: 'Reaction', reaction: { id: '1', userId: 'ann', emojiCode: ':wave:' } },
      { kind: 'RaiseHand', reaction: { id: '2', userId: 'ben', emojiCode: ':raised_hand:' } },
      { kind: 'LowerHand', userId: 'cem' },
    ]);
    expect(reader.read(participants, () => undefined)).toEqual([]);
  });

  it.each([
    ['https://halvio.example/emoji/1', true],
    ['data:image/png;base64,AAAA', true],
    ['https://tracker.example/pixel.png', false],
    ['https://halvio.example.tracker.example/', false],
    ['data:text/html,<script>', false],
    ['javascript:alert(1)', false],
  ])('takes the picture %s from others: %s', (address, isTaken) => {
    // Each address gets a new reader; a shared one would already know the id `1` and report
    // nothing.
    const reader = new CallReactionReader('https://halvio.example');
    // No emoji of the org matches here, so the address that came with the reaction decides. One
    // case merely begins with the text of the permitted origin, and has to be refused.
    const [event] = reader.read([showing('ben', wave('1', address))], () => undefined);
    expect(event).toMatchObject({ kind: 'Reaction' });
    // A refused address costs only the picture: the reaction is still reported. The `in` check
    // narrows the type, as a lowered hand has no `reaction`.
    expect(event && 'reaction' in event && event.reaction.imageUrl).toBe(isTaken ? address : undefined);
  });
});
