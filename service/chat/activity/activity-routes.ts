import type {
  ActivityItem,
  ActivityItemType,
  ActivityPageResult,
  ActivityQuery,
} from '@common/protocol/activity-records';

import { Call, Endpoints } from '../../core/endpoints';
import { badRequest } from '../../core/http-error';
import { pageSize } from '../../core/paging';
import { normalizedTime } from '../clock';
import { ActivityPage, activityOf, activitySummary } from './activity';

const TYPES: Readonly<Record<Exclude<keyof ActivityQuery, 'onlyShowUnread'>, ActivityItemType>> = {
  includeDms: 'DirectMessage',
  includeMentions: 'Mention',
  includeThreadMessages: 'ThreadMessage',
  includeReplies: 'Reply',
  includeReactions: 'Reaction',
};

export function activityRoutes(on: Endpoints): void {
  on.get('/user/activity', ({ context, caller, query }): ActivityPageResult => {
    const page = pageOf(query);
    const items = activityOf(context.db, caller.userId, page);
    const shown = items.slice(0, page.size);
    const last = shown.at(-1);
    return items.length > shown.length && last
      ? { items: shown, hasMore: true, nextCursor: cursorOf(last) }
      : { items: shown, hasMore: false };
  });

  on.get('/user/activity/summary', ({ context, caller }) => activitySummary(context.db, caller.userId));
}

function pageOf({ top = '25', cursor, ...flags }: Call['query']): ActivityPage {
  const { onlyShowUnread, ...included } = flags;
  const unknown = Object.keys(included).find((name) => !Object.hasOwn(TYPES, name));
  if (unknown !== undefined) {
    throw badRequest(`Activity has no "${unknown}".`);
  }
  return {
    types: Object.entries(TYPES).flatMap(([name, type]) => (isOn(included[name], true) ? [type] : [])),
    isUnread: isOn(onlyShowUnread, false),
    size: Math.max(pageSize(top), 1),
    ...(cursor !== undefined && { after: entryAt(cursor) }),
  };
}

function isOn(text: string | undefined, initial: boolean): boolean {
  if (text !== undefined && text !== 'true' && text !== 'false') {
    throw badRequest('The filter of activity knows only "true" and "false".');
  }
  return text === undefined ? initial : text === 'true';
}

const cursorOf = ({ activityDateTime, id }: ActivityItem) =>
  Buffer.from(`${activityDateTime} ${id}`).toString('base64url');

function entryAt(cursor: string): ActivityPage['after'] {
  const [time = '', id] = Buffer.from(cursor, 'base64url').toString().split(' ');
  if (id === undefined || normalizedTime(time) !== time) {
    throw badRequest('This is no cursor of the activity.');
  }
  return { time, id };
}
