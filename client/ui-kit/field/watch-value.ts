type TextField = HTMLInputElement | HTMLTextAreaElement;

/**
 * Calls back whenever a field's text changes, by typing or by an assignment in code. Assignments raise no
 * event, so the field gets a `value` property of its own that stores the text as usual and then calls back.
 * Returns the function that ends this.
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
