import { Call } from '../core/endpoints';
import { badRequest } from '../core/http-error';
import { pageSize } from '../core/paging';
import { normalizedTime } from './clock';

type Query = Call['query'];

const UUID = '[0-9a-fA-F]{8}(?:-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}';

const NOT_ARCHIVED = "Status ne 'Archived'";
const CHAT_FILTER = new RegExp(
  `^${NOT_ARCHIVED}(?: and Type (?<comparison>eq|ne) '(?<type>Direct|Thread|Public)')?(?: and Id eq (?<id>${UUID}))?$`,
);
const TIME_FILTER = /^CreatedDateTime (?<comparison>lt|gt) (?<time>\S+)$/;
const MEMBERS = ['Memberships', 'Memberships,UserGroups'];

function refuse(name: string): never {
  throw badRequest(`The service doesn't know this "${name}".`);
}

/** Checks the filter of a list that knows only one, which may also be missing. */
export function checkFilter({ $filter }: Query, only = NOT_ARCHIVED): void {
  if ($filter !== undefined && $filter !== only) {
    refuse('$filter');
  }
}

export interface ChatQuery {
  readonly type?: { readonly isEqual: boolean; readonly name: string };
  readonly id?: string;
  readonly withMembers: boolean;
}

export function chatQuery({ $filter = NOT_ARCHIVED, $expand }: Query): ChatQuery {
  const groups = (CHAT_FILTER.exec($filter) ?? refuse('$filter')).groups ?? {};
  if ($expand !== undefined && !MEMBERS.includes($expand)) {
    refuse('$expand');
  }
  return {
    ...(groups['type'] && { type: { isEqual: groups['comparison'] === 'eq', name: groups['type'] } }),
    ...(groups['id'] && { id: groups['id'].toLowerCase() }),
    withMembers: $expand !== undefined,
  };
}

export interface PageQuery {
  readonly isAscending: boolean;
  readonly size: number;
  readonly cursor?: { readonly isLater: boolean; readonly time: string };
}

/** Without a cursor the page has exactly the newest 50 messages, which clients rely on. */
export function messagePage({ $filter, $top, $orderBy = 'CreatedDateTime desc' }: Query): PageQuery {
  if ($orderBy !== 'CreatedDateTime asc' && $orderBy !== 'CreatedDateTime desc') {
    refuse('$orderBy');
  }
  const isAscending = $orderBy.endsWith('asc');
  if ($filter === undefined) {
    return { isAscending, size: pageSize($top) };
  }
  const { comparison, time = '' } = (TIME_FILTER.exec($filter) ?? refuse('$filter')).groups ?? {};
  const cursor = { isLater: comparison === 'gt', time: normalizedTime(time) ?? refuse('$filter') };
  return { isAscending, size: pageSize($top), cursor };
}
