/** An open task counts as due soon, and is announced, this long before its time. */
export const DUE_SOON_MS = 6 * 3_600_000;
