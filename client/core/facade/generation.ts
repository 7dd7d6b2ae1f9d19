/** Asked when an answer arrives: may it still be written? */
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

  /** Answers with what ends it. */
  follow(follower: GenerationFollower): () => void {
    this.followers.add(follower);
    return () => this.followers.delete(follower);
  }

  /** For data that was read: a log-out, an org switch or a return online overtakes it. */
  ofRead(): StillBelongs {
    const { resets, reloads } = this;
    return () => resets === this.resets && reloads === this.reloads;
  }

  /** For the result of a command: it stays true through a return online, not through a reset. */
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
