import { SchemaPath, validate } from '@angular/forms/signals';

import { ErrorMessages } from '@client/ui-kit/field/error-messages';

const SHORTEST = 2;
const LONGEST = 36;

export const PLACE_NAME_ERRORS = {
  blank: 'Name is required.',
  tooShort: 'Name must be longer than 2 characters.',
  tooLong: 'Name must be shorter than 36 characters.',
} as const satisfies ErrorMessages;

/** The rules for names of channels and spaces. The form checks them, so that the field takes any text. */
export function placeNameRules(path: SchemaPath<string>): void {
  validate(path, ({ value }) => {
    const kind = placeNameError(value());
    return kind && { kind };
  });
}

export function placeNameError(typed: string): keyof typeof PLACE_NAME_ERRORS | undefined {
  const name = typed.trim();
  if (!name) {
    return 'blank';
  }
  return name.length < SHORTEST ? 'tooShort' : name.length > LONGEST ? 'tooLong' : undefined;
}

const PAUSE_IN_TYPING_MS = 500;

/** The delay before changed fields are saved: names and purposes are typed, everything else is complete at once. */
export const pauseForTyping = (changed: readonly string[]): number =>
  changed.includes('name') || changed.includes('purpose') ? PAUSE_IN_TYPING_MS : 0;
