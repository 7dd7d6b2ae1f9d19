import { ValidationErrors } from '@angular/forms';

export type ErrorMessages = Readonly<Record<string, string>>;

const GENERIC = 'There seems to be an error with this field.';

const FIELD_MESSAGES: ErrorMessages = {
  required: 'This field is required.',
  email: 'Please enter a valid email address.',
};

const CHOICE_MESSAGES: ErrorMessages = { required: 'Please select an item.' };

/** The one message of a text field: the last error that has a message of its own wins. */
export function fieldErrorMessage(errors: ValidationErrors, custom: ErrorMessages): string {
  return Object.entries(errors).reduce(
    (message, [key, error]: [string, unknown]) =>
      own(custom, key) || own(FIELD_MESSAGES, key) || broughtAlong(error) || message,
    GENERIC,
  );
}

/** The text that an error has itself, as those of the service do. */
function broughtAlong(error: unknown): string | undefined {
  const message =
    typeof error === 'object' && error !== null && 'message' in error ? error.message : undefined;
  return typeof message === 'string' ? message : undefined;
}

/** The messages of a field in which something is chosen: one for each error. */
export function choiceErrorMessages(errors: ValidationErrors | null, custom: ErrorMessages = {}): string[] {
  return Object.keys(errors ?? {}).map((key) => own(custom, key) || own(CHOICE_MESSAGES, key) || GENERIC);
}

function own(messages: ErrorMessages, key: string): string | undefined {
  return Object.hasOwn(messages, key) ? messages[key] : undefined;
}
