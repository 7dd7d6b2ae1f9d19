const FIRST_TIME = '1970-01-01T00:00:00.000Z';
const LAST_TIME = '9999-12-31T23:59:59.999Z';

interface MessagePageQuery {
  readonly params: Readonly<Record<string, string>>;
  /** Set when the given cursor was no usable time and this one went in its place. */
  readonly clampedCursor?: string;
}

/** The query for one page of a chat's messages, next to a message's time. */
export function messagePageQuery(cursor?: string, count?: number): MessagePageQuery {
  if (!cursor || !count) {
    return { params: { $orderBy: 'CreatedDateTime desc' } };
  }
  const isNewer = count > 0;
  const isUsable = isPlausible(Date.parse(cursor));
  const time = isUsable ? cursor : isNewer ? LAST_TIME : FIRST_TIME;
  return {
    params: {
      $filter: `CreatedDateTime ${isNewer ? 'gt' : 'lt'} ${time}`,
      $top: String(Math.abs(count)),
      $orderBy: `CreatedDateTime ${isNewer ? 'asc' : 'desc'}`,
    },
    clampedCursor: isUsable ? undefined : time,
  };
}

function isPlausible(milliseconds: number): boolean {
  return milliseconds >= 0 && milliseconds <= Date.parse(LAST_TIME);
}
