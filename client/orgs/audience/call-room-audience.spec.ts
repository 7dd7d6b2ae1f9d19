import { AudienceEntry } from './audience-entry';
import {
  RoomWithAudience,
  audienceFromSelection,
  audienceSummary,
  audienceTooltip,
  editableAudienceEntries,
  isPeopleOnlyAudience,
  isRestrictedRoom,
  sameAudience,
} from './call-room-audience';

const entry = (kind: AudienceEntry['kind'], name: string): AudienceEntry => ({
  kind,
  id: name.toLowerCase(),
  name,
  description: '',
});
const general = entry('Channel', 'general');
const ana = entry('User', 'Ana');
const everybody = audienceFromSelection([]);
const anas = audienceFromSelection([ana]);

it('lets everybody in without a selection, and else keeps those whom the editor can’t see', () => {
  expect(everybody).toEqual({
    audienceType: 'Org',
    spaceIds: [],
    channelIds: [],
    userGroupIds: [],
    userIds: [],
  });
  const room = { audience: { ...anas, spaceIds: ['secret'] }, audienceEntries: [ana] };
  const entries = editableAudienceEntries(room);
  expect(entries.map(({ name }) => name)).toEqual(['No access', 'Ana']);
  expect(sameAudience(audienceFromSelection(entries), room.audience)).toBe(true);
  expect(editableAudienceEntries({ audience: everybody, audienceEntries: [ana] })).toEqual([]);
});

it.each<[string, RoomWithAudience, boolean, boolean]>([
  ['everybody', { audience: everybody, audienceEntries: [ana] }, false, false],
  ['a person', { audience: anas }, true, true],
  ['a person and a channel', { audience: audienceFromSelection([ana, general]) }, true, false],
  ['nobody', { audience: { audienceType: 'Restricted' } }, true, false],
  ['a visible person, to a reader', { audienceEntries: [ana] }, true, true],
  [
    'a visible and a hidden one, to a reader',
    { audienceEntries: [ana], hiddenAudienceEntryCount: 1 },
    true,
    false,
  ],
  ['hidden ones, to a reader', { hiddenAudienceEntryCount: 2 }, true, false],
  ['no matter whom, to a reader', {}, false, false],
])('knows a room for %s', (_for, room, isRestricted, isPeopleOnly) => {
  expect([isRestrictedRoom(room), isPeopleOnlyAudience(room)]).toEqual([isRestricted, isPeopleOnly]);
});

it.each([
  [[general, ana], 3, '#general, Ana + 3 more', '#general, Ana, 3 you don’t have access to'],
  [[ana], 0, 'Ana', undefined],
  [[ana], 2, 'Ana + 2 more', 'Ana, 2 you don’t have access to'],
  [[], 2, 'Restricted', undefined],
])('sums up %o and %i hidden ones', (entries, hiddenCount, summary, tooltip) => {
  expect(audienceSummary(entries, hiddenCount)).toBe(summary);
  expect(audienceTooltip(entries, hiddenCount)).toBe(tooltip);
});

it('compares audiences whatever the order of their members', () => {
  const people = (...userIds: string[]) => ({ ...anas, userIds });
  expect(sameAudience(people('ana', 'ben'), people('ben', 'ana'))).toBe(true);
  expect(sameAudience(people('ana'), people('ben'))).toBe(false);
  expect(sameAudience(everybody, { ...everybody, audienceType: 'Restricted' })).toBe(false);
});
