import { TableSort } from '@client/ui-kit/table/table-config';
import { Announcement } from '@common/protocol/chat-records';

export interface AnnouncementRow {
  readonly id: string;
  readonly name: string;
  readonly publishedDateTime: string | undefined;
  readonly createdDateTime: string;
  readonly createdByName: string;
  readonly createdByUser: Announcement['createdByUser'];
}

export const toAnnouncementRow = (announcement: Announcement): AnnouncementRow => {
  const { id, name = '', publishedDateTime, createdDateTime = '', createdByUser } = announcement;
  const createdByName = createdByUser?.fullName || createdByUser?.email || 'Unknown';
  return { id, name, publishedDateTime, createdDateTime, createdByName, createdByUser };
};

/** Times are compared as they are, names without regard to case. */
const keyOf = (row: AnnouncementRow, { sortProperty }: TableSort): string => {
  if (sortProperty === 'publishedDateTime') {
    // An announcement that isn't published counts as later than all others.
    return row.publishedDateTime ? `1 ${row.publishedDateTime}` : `2 ${row.createdDateTime}`;
  }
  return (sortProperty === 'name' ? row.name : row.createdByName).toUpperCase();
};

export function sortedRows(
  announcements: readonly Announcement[],
  sort: TableSort,
): readonly AnnouncementRow[] {
  const direction = sort.sortDirection === 'asc' ? 1 : -1;
  return announcements
    .filter(({ status }) => status !== 'Deleted')
    .map(toAnnouncementRow)
    .sort((a, b) => {
      const [first, second] = [keyOf(a, sort), keyOf(b, sort)];
      return first === second ? 0 : first < second ? -direction : direction;
    });
}
