import { DestroyRef, inject } from '@angular/core';

import { UnsentForms } from '@client/core/forms/unsent-forms';

import { DialogService } from './dialog.service';

/**
 * Gives back what somebody had typed when the dialog around this form had to make room for something on the page.
 * Whoever closes the dialog by themselves starts anew the next time. Call it in a field.
 */
export function displacedForm<Values>(name: string, typed: () => Values): Values | undefined {
  const form = inject(UnsentForms).of<Values>(name);
  const dialogs = inject(DialogService);
  inject(DestroyRef).onDestroy(() => (form.values = dialogs.isUncovering ? typed() : undefined));
  return form.values;
}
