type Entry = Readonly<Record<string, unknown>>;

/** What the browser measures of the one connection over which everybody comes, told apart by their tracks. */
export class ServerReport {
  private reading: Promise<RTCStatsReport> | undefined;

  constructor(private readonly read: () => Promise<RTCStatsReport>) {}

  /** Reads the figures of some tracks. Calls at the same time share one reading, which takes the browser a while. */
  async of(tracks: readonly MediaStreamTrack[]): Promise<RTCStatsReport> {
    this.reading ??= this.read().finally(() => (this.reading = undefined));
    const ids = new Set<unknown>(tracks.map(({ id }) => id));
    const own = new Map<string, Entry>();
    (await this.reading).forEach((entry: Entry, id: string) => {
      if (entry['type'] !== 'inbound-rtp' || ids.has(entry['trackIdentifier'])) {
        own.set(id, entry);
      }
    });
    return own;
  }
}
