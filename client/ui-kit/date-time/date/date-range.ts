/** Either end may be missing. */
export interface DateRange {
  readonly startDate?: Date | undefined;
  readonly endDate?: Date | undefined;
}
