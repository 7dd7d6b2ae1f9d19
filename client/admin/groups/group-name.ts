/*
 * Checks group names for the forms that create and edit them. `groupNameRules` attaches the check
 * to a field, and `groupNameError` returns the first problem as a key of the message table, so
 * kinds and messages must keep the same names.
 */
import { SchemaPath, validate } from '@angular/forms/signals';

import { ErrorMessages } from '@client/ui-kit/field/error-messages';

const SHORTEST = 2;
const LONGEST = 50;

export const GROUP_NAME_ERRORS = {
  blank: 'Name is required.',
  tooLong: 'Name must be shorter than 50 characters.',
  tooShort: 'Name must be at least 2 characters.',
  taken: 'A group with this name already exists.',
} as const satisfies ErrorMessages;

/** The rules for names of user groups. `others` gives the names of all other groups of the org. */
export function groupNameRules(path: SchemaPath<string>, others: () => readonly string[]): void {
  validate(path, ({ value }) => {
    const kind = groupNameError(value(), others());
    return kind && { kind };
  });
}

export function groupNameError(
  typed: string,
  others: readonly string[],
): keyof typeof GROUP_NAME_ERRORS | undefined {
  const name = typed.trim();
  // The comparison ignores outer spaces but not case: " Sales " clashes with "Sales", "sales"
  // doesn't.
  if (name && others.includes(name)) {
    return 'taken';
  }
  if (typed && typed.length < SHORTEST) {
    return 'tooShort';
  }
  if (typed.length > LONGEST) {
    return 'tooLong';
  }
  return name ? undefined : 'blank';
}
