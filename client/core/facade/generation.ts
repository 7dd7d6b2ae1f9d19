/** Tells, when an answer arrives, whether it may still be written. */
export type StillBelongs = () => boolean;

interface GenerationFollower {
  readonly onReset: () => void;
  readonly onReload: () => void;
}

/**
 * Tells late answers from timely ones. Each store has one; whoever sends a request takes
 * a `StillBelongs` first and asks it before writing the answer into the store.
 */
export class Generation {
  private resets = 0;
  private reloads = 0;
  private readonly followers = new Set<GenerationFollower>();

  /** Registers a follower and returns the function that removes it. */
  follow(follower: GenerationFollower): () => void {
    this.followers.add(follower);
    return () => this.followers.delete(follower);
  }

  /** For data that was read. It is outdated after a log-out, a switch of orgs or a return online. */
  ofRead(): StillBelongs {
    const { resets, reloads } = this;
    return () => resets === this.resets && reloads === this.reloads;
  }

  /**
   * For the result of a command. It stays valid after a return online, but not after a log-out or a switch of
   * orgs.
   */
  ofCommand(): StillBelongs {
    const { resets } = this;
    return () => resets === this.resets;
  }

  onReset(): void {
    this.resets++;
    this.followers.forEach(({ onReset }) => onReset());
  }

  onReload(): void {
    this.reloads++;
    this.followers.forEach(({ onReload }) => onReload());
  }
}
