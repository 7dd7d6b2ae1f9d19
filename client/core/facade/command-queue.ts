const TEMPORARY = 'temp-';
/** The id of something that is shown before the service has it. */
export const temporaryId = () => `${TEMPORARY}${crypto.randomUUID()}`;
/** Whether this is the id of something that the service doesn't have yet. */
export const isTemporary = (id: string) => id.startsWith(TEMPORARY);

/** Ends a command that has nothing to do any more, such as one on a task that couldn't be created. */
export class Pointless extends Error {}

/**
 * Sends the commands on the same things one after the other, so that the last one wins, and those on
 * something that is still being created once it has its real id.
 */
export class CommandQueue {
  private readonly lasts = new Map<string, Promise<unknown>>();
  private readonly realIds = new Map<string, string>();
  private readonly firstIds = new Map<string, string>();

  /** Runs the work after all earlier work on any of these ids. */
  run<T>(ids: readonly string[], work: () => Promise<T>): Promise<T> {
    const keys = ids.map(this.firstId);
    const end = Promise.allSettled(keys.map((key) => this.lasts.get(key))).then(work);
    const done = () =>
      keys.filter((key) => this.lasts.get(key) === last).forEach((key) => this.lasts.delete(key));
    const last: Promise<void> = end.then(done, done);
    keys.forEach((key) => this.lasts.set(key, last));
    return end;
  }

  readonly isBusy = (id: string): boolean => this.lasts.has(this.firstId(id));

  /** Resolves when nothing waits for this id any more. */
  async idle(id: string): Promise<void> {
    while (this.isBusy(id)) {
      await this.lasts.get(this.firstId(id));
    }
  }

  created(temporaryId: string, id: string): void {
    this.realIds.set(temporaryId, id);
    this.firstIds.set(id, temporaryId);
  }

  /** The id under which something is held now. */
  readonly currentId = (id: string): string => this.realIds.get(id) ?? id;

  /** The id under which something was shown first. Rows keep it, and with it their focus. */
  readonly firstId = (id: string): string => this.firstIds.get(id) ?? id;

  /** The id for a request. */
  readonly realId = (id: string): string => {
    const current = this.currentId(id);
    if (isTemporary(current)) {
      throw new Pointless();
    }
    return current;
  };
}
