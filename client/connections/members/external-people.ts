import { sortByText } from '@client/core/utils/sorting';
import { TableSort } from '@client/ui-kit/table/table-config';
import { ExternalOrgUser } from '@common/protocol/connection-records';

/** Somebody of the invited org as a row of a table. */
export interface PersonRow extends ExternalOrgUser {
  readonly displayName: string;
}

export const FIRST_SORT: TableSort = { sortProperty: 'displayName', sortDirection: 'asc' };

/** The people in whose name, address or nickname all words of the text occur. */
export function foundPeople<Row extends PersonRow>(rows: readonly Row[], text: string): readonly Row[] {
  const terms = text.toLowerCase().split(' ').filter(Boolean);
  return terms.length
    ? rows.filter(({ fullName, email, nickname }) =>
        terms.every((term) => [fullName, email, nickname].some((one) => one?.toLowerCase().includes(term))),
      )
    : rows;
}

export const sortedPeople = <Row extends PersonRow>(
  rows: readonly Row[],
  { sortProperty, sortDirection }: TableSort,
): readonly Row[] => sortByText(rows, sortProperty as keyof Row, sortDirection === 'desc', 'id');
