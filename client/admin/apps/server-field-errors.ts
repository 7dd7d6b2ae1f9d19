import { FieldTree, ValidationError } from '@angular/forms/signals';

type Fields = Readonly<Record<string, FieldTree<string>>>;

/**
 * Turns the service's texts for wrong fields into errors of a form, as its `submit` takes them. Each disappears when
 * its field is changed. Texts for fields that the form doesn't have are left out.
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
    // Marked as changed, since fields show only the errors of what somebody has changed.
    fieldTree().markAsDirty();
    return [{ fieldTree, kind: 'server' as const, message }];
  });
}
