/** Compares records. */
export class ObjectUtils {
  /**
   * Whether two values have the same own fields, at any depth. Dates have none, so two dates always count as
   * equal.
   */
  static deepEqual(a: unknown, b: unknown): boolean {
    if (a === b) {
      return true;
    }
    if (!isRecord(a) || !isRecord(b)) {
      return false;
    }
    const keys = Object.keys(a);
    return (
      keys.length === Object.keys(b).length &&
      keys.every((key) => Object.hasOwn(b, key) && ObjectUtils.deepEqual(a[key], b[key]))
    );
  }
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}
