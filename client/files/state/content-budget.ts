/** How much content may stay in memory while no screen shows it, in bytes. */
export const CONTENT_BUDGET = 256 * 1024 * 1024;

/** Decides which files lose their loaded content: the ones used least recently, never those on screen. */
export class ContentBudget {
  /** The size of each file's content in bytes. The most recently used file is the last. */
  private readonly sizes = new Map<string, number>();
  private readonly holders = new Map<string, Set<object>>();

  constructor(
    private readonly release: (fileId: string) => void,
    private readonly limit = CONTENT_BUDGET,
  ) {}

  add(fileId: string, size: number): void {
    const before = this.sizes.get(fileId) ?? 0;
    this.sizes.delete(fileId);
    this.sizes.set(fileId, before + size);
    this.trim();
  }

  /** Protects a file's content until the returned function is called. */
  hold(fileId: string): () => void {
    const holder = {};
    const holders = this.holders.get(fileId) ?? new Set();
    this.holders.set(fileId, holders.add(holder));
    return () => {
      holders.delete(holder);
      if (holders.size === 0 && this.holders.get(fileId) === holders) {
        this.holders.delete(fileId);
      }
      if (this.sizes.has(fileId)) {
        this.add(fileId, 0);
      }
    };
  }

  forget(fileId: string): void {
    this.sizes.delete(fileId);
  }

  clear(): void {
    this.sizes.clear();
  }

  private trim(): void {
    let total = [...this.sizes.values()].reduce((sum, size) => sum + size, 0);
    const newest = [...this.sizes.keys()].at(-1);
    for (const [fileId, size] of this.sizes) {
      if (total <= this.limit) {
        return;
      }
      if (fileId !== newest && !this.holders.has(fileId)) {
        this.sizes.delete(fileId);
        total -= size;
        this.release(fileId);
      }
    }
  }
}
