import { sortByText } from '@client/core/utils/sorting';
import { personTexts } from '@client/orgs/users/person-fields';
import { holdsWords, searchWords } from '@client/ui-kit/mentions/search-words';
import { TableSort } from '@client/ui-kit/table/table-config';
import { ExternalOrgUser } from '@common/protocol/connection-records';

/** Somebody of the invited org as a row of a table. */
export interface PersonRow extends ExternalOrgUser {
  readonly displayName: string;
}

export const FIRST_SORT: TableSort = { sortProperty: 'displayName', sortDirection: 'asc' };

/** The people in whose names or address all words of the text occur. */
export function foundPeople<Row extends PersonRow>(rows: readonly Row[], text: string): readonly Row[] {
  const words = searchWords(text);
  return words.length ? rows.filter((row) => holdsWords(words, ...personTexts(row))) : rows;
}

export const sortedPeople = <Row extends PersonRow>(
  rows: readonly Row[],
  { sortProperty, sortDirection }: TableSort,
): readonly Row[] => sortByText(rows, sortProperty as keyof Row, sortDirection === 'desc', 'id');
