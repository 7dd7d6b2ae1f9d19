const MAX_DEPTH = 5;
const MAX_RECORDS = 1000;

/**
 * Copies values so that they can be sent to another process. Functions, elements and deeply nested values are
 * replaced by their names; errors keep message and stack.
 */
export function plainData(values: readonly unknown[]): unknown[] {
  let records = 0;
  const copy = (value: unknown, depth: number): unknown => {
    if (typeof value === 'function' || typeof value === 'symbol') {
      return nameOf(value);
    }
    if (typeof value !== 'object' || value === null || value instanceof Date) {
      return value;
    }
    const isOpaque = value instanceof Node || value instanceof Window || ArrayBuffer.isView(value);
    if (isOpaque || depth > MAX_DEPTH || ++records > MAX_RECORDS) {
      return nameOf(value);
    }
    const next = (entry: unknown) => copy(entry, depth + 1);
    try {
      return Array.isArray(value) || value instanceof Map || value instanceof Set
        ? Array.from<unknown, unknown>(value, next)
        : Object.fromEntries(entriesOf(value).map(([key, entry]) => [key, next(entry)]));
    } catch {
      return nameOf(value);
    }
  };
  return values.map((value) => copy(value, 0));
}

function entriesOf(value: object): [string, unknown][] {
  const entries = Object.entries(value);
  if (value instanceof Error) {
    const { name, message, stack } = value;
    return [...Object.entries({ name, message, stack }), ...entries];
  }
  return entries;
}

const nameOf = (value: unknown): string =>
  typeof value === 'function' ? `[function ${value.name}]` : Object.prototype.toString.call(value);
