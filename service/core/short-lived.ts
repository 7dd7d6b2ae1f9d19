/** Keeps values for some minutes, for instance until somebody has typed the code that was sent to them. */
export class ShortLived<T> {
  private readonly entries = new Map<string, { readonly value: T; readonly until: number }>();

  constructor(private readonly minutes: number) {}

  set(key: string, value: T): void {
    const now = Date.now();
    // The oldest come first, so that this costs nothing while many are kept.
    for (const [other, { until }] of this.entries) {
      if (until > now) {
        break;
      }
      this.entries.delete(other);
    }
    this.entries.delete(key);
    this.entries.set(key, { value, until: now + this.minutes * 60_000 });
  }

  get(key: string): T | undefined {
    const entry = this.entries.get(key);
    return entry && Date.now() < entry.until ? entry.value : undefined;
  }

  delete(key: string): void {
    this.entries.delete(key);
  }
}
