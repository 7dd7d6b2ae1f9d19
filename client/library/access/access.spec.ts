/*
 * Checks the wording of access rules and the conversions and merging behind the access dialog. The
 * helpers build rules from a few fields, so each case names only what matters to it.
 */
import { LibraryAccessSummaryEntry, LibraryFolder } from '@common/protocol/library-records';

import { describeAccessSummary } from './access-phrases';
import { accessSelection, isSameAccess, mergedAccess, toFolderAccess } from './folder-access';

const rule = (fields: Partial<LibraryAccessSummaryEntry> = {}): LibraryAccessSummaryEntry => ({
  folderId: 'plans',
  folderName: 'Plans',
  audienceType: 'Specific',
  entries: [],
  ...fields,
});
const design = { type: 'Channel', id: 'design', name: 'design' } as const;
/**
 * Has no name, as for a reader who may not see the channel.
 */
const hidden = { type: 'Channel', id: 'secret' } as const;
const noGuests = rule({ folderId: 'top', audienceType: 'EveryoneExceptGuests' });

// Summaries go from the nearest folder upwards. In the last case the nearest rule sets the
// sentence, and the one above only adds the note about guests.
it.each([
  [[], undefined],
  [[rule()], 'Only org owners'],
  [[noGuests], 'Everyone except guests and connected users'],
  [[rule({ entries: [design, hidden] })], 'Only #design, a private channel and org owners'],
  [[rule({ entries: [design] }), noGuests], 'Only #design and org owners (no guests or connected users)'],
])('describes who may see a folder', (summary, expected) => {
  expect(describeAccessSummary(summary)).toBe(expected);
});

it('keeps what the reader may not see in the rule, and notices real changes only', () => {
  const access = {
    audienceType: 'Specific',
    spaceIds: [],
    channelIds: ['design', 'secret'],
    userGroupIds: [],
    userIds: [],
  } as const;
  // Only the fields that `accessSelection` reads, hence the cast below.
  const folder = { id: 'plans', access, accessSummary: [rule({ entries: [design, hidden] })] };
  const selected = accessSelection(folder as unknown as LibraryFolder);
  // The id without a name stays in the selection under a substitute name; if it were dropped,
  // saving would quietly remove that channel.
  expect(selected.map(({ name }) => name)).toEqual(['design', 'No access']);
  expect(isSameAccess(toFolderAccess('Specific', selected.toReversed()), access)).toBe(true);
  // Without its first entry the selection has one channel against two, a real change.
  expect(isSameAccess(toFolderAccess('Specific', selected.slice(1)), access)).toBe(false);
  expect(toFolderAccess('EveryoneExceptGuests', selected)).toMatchObject({ channelIds: [] });
  expect(isSameAccess(null, access)).toBe(false);
});

it('changes in a rule only what the person has changed, whatever others have done meanwhile', () => {
  const people = (...userIds: string[]) =>
    ({ audienceType: 'Specific', spaceIds: [], channelIds: [], userGroupIds: [], userIds }) as const;
  const noGuests = toFolderAccess('EveryoneExceptGuests', []);
  const before = people('ann', 'ben', 'lars');
  // Somebody else has taken Ben out and let Mara in.
  const now = people('ann', 'lars', 'mara');
  // Ann goes because the person took her out, Ben stays out although still chosen, Mara stays as
  // somebody else's addition, and Noor is new. The order is checked too: what remains of the
  // current rule, then additions.
  expect(mergedAccess(before, people('ben', 'lars', 'noor'), now)).toEqual(people('lars', 'mara', 'noor'));
  // A wish for another kind of audience replaces the rule whole, with no merging of ids.
  expect([null, noGuests].map((wanted) => mergedAccess(before, wanted, now))).toEqual([null, noGuests]);
  expect(mergedAccess(null, now, null)).toEqual(now);
  // Here the current rule is of another kind than the one before, so there is nothing to merge
  // into.
  expect([null, noGuests].map((changed) => mergedAccess(before, now, changed))).toEqual([
    undefined,
    undefined,
  ]);
});
