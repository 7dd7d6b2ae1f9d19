import { DateUtils } from '../../dates/date-utils';

interface MessagePageQuery {
  readonly params: Readonly<Record<string, string>>;
  /** The cursor that was sent in place of the given one, if that was no usable time. */
  readonly clampedCursor?: string;
}

/** The query for one page of a chat's messages, next to a message's time. */
export function messagePageQuery(cursor?: string, count?: number): MessagePageQuery {
  if (!cursor || !count) {
    return { params: { $orderBy: 'CreatedDateTime desc' } };
  }
  const isNewer = count > 0;
  const isUsable = DateUtils.toPlausibleMs(cursor) !== undefined;
  const furthest = isNewer ? DateUtils.MaxPlausibleTimestampMs : DateUtils.MinPlausibleTimestampMs;
  const time = isUsable ? cursor : new Date(furthest).toISOString();
  return {
    params: {
      $filter: `CreatedDateTime ${isNewer ? 'gt' : 'lt'} ${time}`,
      $top: String(Math.abs(count)),
      $orderBy: `CreatedDateTime ${isNewer ? 'asc' : 'desc'}`,
    },
    clampedCursor: isUsable ? undefined : time,
  };
}
