/** What whole files may take while no screen shows them. */
export const CONTENT_BUDGET = 256 * 1024 * 1024;

/** Says which files have to give up their content: what was used least lately, and never what a screen shows. */
export class ContentBudget {
  /** Bytes by file, what was used last at the end. */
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

  /** Until the returned function is called. */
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
