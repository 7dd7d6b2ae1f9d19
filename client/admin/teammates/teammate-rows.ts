import { sortByText } from '@client/core/utils/sorting';
import { OrgUser, formatNameWithNickname, isPending } from '@client/orgs/users/org-user';
import { personTexts } from '@client/orgs/users/person-fields';
import { foldedText, searchWords } from '@client/ui-kit/mentions/search-words';
import { TableSort } from '@client/ui-kit/table/table-config';
import { isOutsider } from '@common/people/is-outsider';

export interface TeammateRow extends OrgUser {
  readonly nameWithNickname: string;
}

export interface TeammateFilter {
  readonly key: string;
  readonly label: string;
  readonly matches: (user: OrgUser) => boolean;
}

const TEAMMATES: TeammateFilter = {
  key: 'teammates',
  label: 'Teammates',
  matches: (user) => !isOutsider(user),
};
const GUESTS: TeammateFilter = {
  key: 'guests',
  label: 'Guests',
  matches: ({ isGuestUser }) => isGuestUser === true,
};
const OTHERS: readonly TeammateFilter[] = [
  { key: 'pending', label: 'Pending Invites', matches: isPending },
  { key: 'owners', label: 'Org Owners', matches: ({ isOwner }) => isOwner },
  { key: 'admins', label: 'Org Admins', matches: ({ isAdmin }) => isAdmin },
];
const CONNECTED: TeammateFilter = {
  key: 'connected',
  label: 'Connected Users',
  matches: ({ isConnectedUser }) => isConnectedUser === true,
};

/** The filters to choose from. */
export function teammateFilters(users: readonly OrgUser[], hasGuests: boolean): readonly TeammateFilter[] {
  return [
    TEAMMATES,
    ...(hasGuests ? [GUESTS] : []),
    ...OTHERS,
    ...(users.some(CONNECTED.matches) ? [CONNECTED] : []),
  ];
}

/** Rows and the texts that searches look through, kept as long as a user stays the same. */
const rows = new WeakMap<OrgUser, TeammateRow>();
const searchTexts = new WeakMap<TeammateRow, string>();

export function rowOf(user: OrgUser): TeammateRow {
  let row = rows.get(user);
  if (!row) {
    row = { ...user, nameWithNickname: formatNameWithNickname(user) };
    rows.set(user, row);
  }
  return row;
}

function searchTextOf(row: TeammateRow): string {
  let text = searchTexts.get(row);
  if (text === undefined) {
    text = foldedText([...personTexts(row), row.jobTitle, row.location]);
    searchTexts.set(row, text);
  }
  return text;
}

/** The rows in which every word of the text occurs, and which pass one of the filters if there are any. */
export function foundRows(
  all: readonly TeammateRow[],
  text: string,
  filters: readonly TeammateFilter[],
): readonly TeammateRow[] {
  const words = searchWords(text);
  if (!words.length && !filters.length) {
    return all;
  }
  return all.filter(
    (row) =>
      (!filters.length || filters.some(({ matches }) => matches(row))) &&
      words.every((word) => searchTextOf(row).includes(word)),
  );
}

/** The rows sorted by one of their texts. Those that were sorted before only have to find their new place. */
export function inOrder(
  all: readonly TeammateRow[],
  { sortProperty, sortDirection }: TableSort,
  former: readonly TeammateRow[] = [],
): readonly TeammateRow[] {
  const left = new Map(all.map((row) => [row.id, row]));
  const known = former.flatMap(({ id }) => {
    const row = left.get(id);
    left.delete(id);
    return row ?? [];
  });
  return sortByText(
    [...known, ...left.values()],
    sortProperty as keyof TeammateRow,
    sortDirection === 'desc',
    'id',
  );
}
