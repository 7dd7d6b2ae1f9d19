import { ShownMessage } from '../../shown-records';
import { MessageEvent, applyMessageEvent } from '../message-events';
import { MessageWindow, emptyWindow, withPage } from './message-window';

export const PAGE_SIZE = 50;
export const JUMP_SIDE = 24;

/** A page of history: newer messages than the cursor for positive `items`, older ones for negative. */
export interface MessagePageRequest {
  readonly items?: number;
  /** The `createdDateTime` of a message; without it the newest page. */
  readonly timestampStart?: string;
}

/** A chat's messages with what their loading has to remember. */
export interface MessageCache extends MessageWindow {
  /** Grows with every purge. A page that was asked for before the last one is dropped. */
  readonly cacheGeneration: number;
  /** Pages that were served, or refused for good. */
  readonly cachedMessageRequests: readonly MessagePageRequest[];
  readonly pagesInFlight: number;
  /** Whether the rows are from before a gap in the connection. The next newest page replaces them then. */
  readonly isOutdated: boolean;
  /** The request of the last page that failed, until a page arrives. */
  readonly failedPage?: MessagePageRequest;
  /**
   * Events since the first pages in flight were asked for. A page may have been read before them, so they are
   * applied again when it arrives.
   */
  readonly eventsDuringLoad: readonly MessageEvent[];
}

export const emptyCache: MessageCache = {
  ...emptyWindow,
  cacheGeneration: 0,
  cachedMessageRequests: [],
  pagesInFlight: 0,
  isOutdated: false,
  eventsDuringLoad: [],
};

/** The cache without its messages. Pages that are on their way to the old ones will be dropped. */
export function purged(cache: MessageCache): MessageCache {
  return { ...withoutRows(cache), pagesInFlight: 0, eventsDuringLoad: [], ...nextGeneration(cache) };
}

/**
 * The cache after a gap in the connection. Its rows stay on screen until the page that replaces them arrives;
 * what was posted during the gap is missing after them.
 */
export function superseded(cache: MessageCache): MessageCache {
  return {
    ...cache,
    isOutdated: true,
    pagesInFlight: 0,
    eventsDuringLoad: [],
    cachedMessageRequests: [],
    hasNewerMessagesToLoad: cache.loadedSomeMessages,
    ...nextGeneration(cache),
  };
}

const nextGeneration = ({ cacheGeneration }: MessageCache) => ({ cacheGeneration: cacheGeneration + 1 });

function withoutRows(cache: MessageCache): MessageCache {
  return {
    ...cache,
    ...emptyWindow,
    isOutdated: false,
    failedPage: undefined,
    // Stays as it was until the next page tells whether there are newer messages.
    hasNewerMessagesToLoad: cache.hasNewerMessagesToLoad,
    cachedMessageRequests: [],
  };
}

export function withEvent(cache: MessageCache, event: MessageEvent): MessageCache {
  const window = applyMessageEvent(cache, event);
  if (cache.pagesInFlight === 0) {
    return window === cache ? cache : { ...cache, ...window };
  }
  return { ...cache, ...window, eventsDuringLoad: [...cache.eventsDuringLoad, event] };
}

export function withPageStarted(cache: MessageCache): MessageCache {
  return { ...cache, pagesInFlight: cache.pagesInFlight + 1 };
}

function settled(cache: MessageCache): MessageCache {
  const pagesInFlight = Math.max(0, cache.pagesInFlight - 1);
  return { ...cache, pagesInFlight, eventsDuringLoad: pagesInFlight > 0 ? cache.eventsDuringLoad : [] };
}

function replayed(cache: MessageCache): MessageCache {
  return { ...cache, ...cache.eventsDuringLoad.reduce<MessageWindow>(applyMessageEvent, cache) };
}

export const isOlderPage = ({ items }: MessagePageRequest) => (items ?? 0) < 0;

/**
 * Where the page has to start so that it joins the rows. The view's cursor may lie outside of them: a purge
 * has emptied the cache since, or the row was one that only this client shows.
 */
export function joining(cache: MessageCache, request: MessagePageRequest): MessagePageRequest {
  const { items, timestampStart: cursor } = request;
  const edge = cache.messages.entities.at(isOlderPage(request) ? 0 : -1)?.createdDateTime;
  if (!cursor || !edge) {
    return { items: PAGE_SIZE };
  }
  const isOutside = isOlderPage(request) ? cursor < edge : cursor > edge;
  return { items, timestampStart: isOutside ? edge : cursor };
}

/** The newest page joins the rows only if it reaches back to them. */
function reachesRows({ messages }: MessageCache, page: readonly ShownMessage[]): boolean {
  const newest = messages.entities.at(-1);
  return !newest || page.some(({ createdDateTime }) => createdDateTime <= newest.createdDateTime);
}

/** A page that is read again, as after the first connection, still has the target of a jump marked. */
const withMarks = ({ messages }: MessageCache, page: readonly ShownMessage[]) =>
  page.map((message) => ({ ...message, vm: message.vm ?? messages.entityMap.get(message.id)?.vm }));

/** A page as the service has sent it. */
export interface ServedPage {
  readonly messages: readonly ShownMessage[];
  /** Whether the service had no more messages in that direction. */
  readonly isShort: boolean;
}

export function withPageServed(
  cache: MessageCache,
  request: MessagePageRequest,
  { messages, isShort }: ServedPage,
): MessageCache {
  const isLatest = !request.timestampStart;
  const replacesRows = isLatest && (cache.isOutdated || !reachesRows(cache, messages));
  const base = replacesRows ? withoutRows(cache) : cache;
  const merged: MessageCache = {
    ...base,
    ...withPage(base, withMarks(cache, messages)),
    cachedMessageRequests: [...base.cachedMessageRequests, { ...request }],
    failedPage: undefined,
    loadedSomeMessages: true,
    loadedAllMessages: base.loadedAllMessages || (isShort && (isLatest || isOlderPage(request))),
    hasNewerMessagesToLoad:
      isLatest || (!isOlderPage(request) && isShort) ? false : base.hasNewerMessagesToLoad,
  };
  return settled(replayed(merged));
}

/** The cache after a page has failed; `forGood` keeps it from being asked for again. */
export function withPageFailed(
  cache: MessageCache,
  request: MessagePageRequest,
  forGood: boolean,
): MessageCache {
  const { cachedMessageRequests: served } = cache;
  return settled({
    ...cache,
    cachedMessageRequests: forGood ? [...served, { ...request }] : served,
    failedPage: request,
  });
}

/** The cache before a failed page is asked for again. */
export function withoutFailure(cache: MessageCache): MessageCache {
  const { failedPage } = cache;
  return {
    ...cache,
    failedPage: undefined,
    cachedMessageRequests: cache.cachedMessageRequests.filter(
      ({ items, timestampStart }) =>
        items !== failedPage?.items || timestampStart !== failedPage?.timestampStart,
    ),
  };
}

/** The surroundings of one message, itself included. */
export interface ServedJump {
  readonly messages: readonly ShownMessage[];
  readonly reachesOldest: boolean;
  readonly reachesNewest: boolean;
}

/** The cache with the messages around a jump's target in place of all that it held. */
export function withJumpServed(
  cache: MessageCache,
  { messages, reachesOldest, reachesNewest }: ServedJump,
): MessageCache {
  const base = withoutRows(cache);
  return settled(
    replayed({
      ...base,
      ...withPage(base, withMarks(cache, messages)),
      failedPage: undefined,
      loadedSomeMessages: true,
      loadedAllMessages: reachesOldest,
      hasNewerMessagesToLoad: !reachesNewest,
    }),
  );
}

/**
 * Whether this page has been served already. Without a cursor it is always the newest page, whatever its
 * size.
 */
export function wasServed(cache: MessageCache, { items, timestampStart }: MessagePageRequest): boolean {
  return cache.cachedMessageRequests.some((served) =>
    timestampStart
      ? served.timestampStart === timestampStart && served.items === items
      : !served.timestampStart,
  );
}

/**
 * Whether asking again is useless. Failures that may pass are tried again, and so is a page without a cursor.
 */
export function isRefusedForGood(status: unknown, { timestampStart }: MessagePageRequest): boolean {
  const passing = [401, 404, 408, 429, 502, 503, 504];
  return Boolean(timestampStart) && typeof status === 'number' && status >= 400 && !passing.includes(status);
}
