type TextField = HTMLInputElement | HTMLTextAreaElement;

/**
 * Calls back whenever a field's text changes, by typing or by an assignment in code, for which no
 * event exists: the field gets a `value` property of its own that stores as before and then tells.
 * Returns what ends the watching.
 */
export function watchValue(field: TextField, changed: () => void): () => void {
  const inherited = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value');
  Object.defineProperty(field, 'value', {
    configurable: true,
    enumerable: true,
    get: () => inherited?.get?.call(field) as string,
    set: (value: string) => {
      inherited?.set?.call(field, value);
      changed();
    },
  });
  field.addEventListener('input', changed);
  changed();
  return () => {
    Reflect.deleteProperty(field, 'value');
    field.removeEventListener('input', changed);
  };
}
