/** The usual distance of neighbours, so that others fit between them. */
export const DISPLAY_ORDER_STEP = 2 ** 20;

/** The order of something new between two neighbours, of which one or both may be missing. */
export function orderBetween(before: number | undefined, next: number | undefined): number {
  if (before === undefined) {
    return next === undefined ? DISPLAY_ORDER_STEP : next - DISPLAY_ORDER_STEP;
  }
  return next === undefined ? before + DISPLAY_ORDER_STEP : (before + next) / 2;
}
