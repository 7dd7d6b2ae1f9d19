/** Helpers for asynchronous work. */
export class PromiseUtils {
  /** Runs at most `limit` tasks at a time. The results come in the order of the tasks. */
  static async promisePool<T>(tasks: readonly (() => Promise<T>)[], limit: number): Promise<T[]> {
    const results: T[] = [];
    const remaining = tasks.entries();
    const work = async () => {
      for (const [index, task] of remaining) {
        results[index] = await task();
      }
    };
    await Promise.all(Array.from({ length: Math.min(limit, tasks.length) }, work));
    return results;
  }
}
