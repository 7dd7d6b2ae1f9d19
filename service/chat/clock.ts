let last = 0;

/**
 * Now, as an ISO text of 24 characters that no earlier call got and that is later than `after`.
 * Clients order and page messages by these texts alone.
 */
export function nextTime(after?: string): string {
  last = Math.max(Date.now(), last + 1, after ? Date.parse(after) + 1 : 0);
  return new Date(last).toISOString();
}

/** A client's time in the same form, or nothing when it isn't one. */
export function normalizedTime(text: string): string | undefined {
  const date = new Date(text);
  return Number.isNaN(date.getTime()) || date.getFullYear() > 9999 || date.getFullYear() < 0
    ? undefined
    : date.toISOString();
}
