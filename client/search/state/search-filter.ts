import { SearchFilter } from '@common/protocol/search-records';

export type SearchMode = 'messages' | 'files';

/** The filter that somebody has chosen. In `spaceIds`, nothing stands for the direct messages. */
export interface ChosenFilter extends Omit<SearchFilter, 'spaceIds' | 'skip' | 'top'> {
  readonly spaceIds: readonly (string | undefined)[];
}

export const EMPTY_FILTER: ChosenFilter = {
  searchText: '',
  fromUserIds: [],
  spaceIds: [],
  channelIds: [],
  includeDms: true,
};

export const PAGE_SIZE = 10;

/**
 * The request for the next results after those that were skipped. Spaces are always named: all of the person's
 * unless some are chosen. Choosing only the direct messages names none.
 */
export const requestOf = (
  filter: ChosenFilter,
  skip: number,
  allSpaceIds: readonly string[],
): SearchFilter => ({
  ...filter,
  spaceIds: filter.spaceIds.length ? filter.spaceIds.filter((id) => id !== undefined) : allSpaceIds,
  top: PAGE_SIZE,
  skip,
});
