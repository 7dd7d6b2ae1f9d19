/** Runs a job for an id once at a time; whatever is asked for meanwhile leads to one more run. */
export class RefreshQueue {
  private readonly running = new Map<string, Promise<void>>();
  private readonly queued = new Set<string>();

  constructor(private readonly refresh: (id: string) => Promise<void>) {}

  /** Ends with the run that is under way or starts now. */
  readonly run = (id: string): Promise<void> => {
    const underWay = this.running.get(id);
    if (underWay) {
      this.queued.add(id);
      return underWay;
    }
    const started = this.refresh(id).finally(() => {
      this.running.delete(id);
      if (this.queued.delete(id)) {
        void this.run(id);
      }
    });
    this.running.set(id, started);
    return started;
  };
}
