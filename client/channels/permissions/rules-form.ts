import { form } from '@angular/forms/signals';

import { Autosave } from '@client/core/forms/autosave';

/** The delay before a choice is saved, so that several choices in a row need only one request. */
const PAUSE_IN_CHOOSING_MS = 100;

/** The rules of a channel or space as a form that saves what is chosen. Call it in a field initializer. */
export function rulesForm<Place extends { readonly id: string }, Rules extends object>(
  place: () => Place,
  rulesOf: (place?: Place) => Rules,
  save: (changes: Partial<Rules> & { id: string }) => Promise<unknown>,
) {
  const rules = new Autosave<Rules>({
    blank: rulesOf(),
    stored: () => rulesOf(place()),
    save: (changes) => save({ id: place().id, ...changes }),
    pause: () => PAUSE_IN_CHOOSING_MS,
  });
  return form(rules.values);
}
