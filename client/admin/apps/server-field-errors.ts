import { FieldTree, ValidationError } from '@angular/forms/signals';

type Fields = Readonly<Record<string, FieldTree<string>>>;

/**
 * Turns the service's texts for wrong fields into errors of a form, as its `submit` takes them. Each goes when its
 * field is changed. What the form has no field for is left out.
 */
export function applyServerFieldErrors(
  texts: Readonly<Record<string, readonly string[]>>,
  fields: Fields,
): (ValidationError.WithFieldTree & { readonly kind: 'server' })[] {
  return Object.entries(texts).flatMap(([path, [message = 'Invalid value']]) => {
    const names = [path.replace(/^configuration\./i, ''), path];
    const fieldTree = names.flatMap(
      (name) => (Object.hasOwn(fields, name) ? fields[name] : undefined) ?? [],
    )[0];
    if (!fieldTree) {
      return [];
    }
    // Fields show only the errors of what somebody has changed.
    fieldTree().markAsDirty();
    return [{ fieldTree, kind: 'server' as const, message }];
  });
}
