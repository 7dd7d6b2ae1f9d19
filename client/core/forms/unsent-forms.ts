import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ServiceBus } from '../bus/service-bus';

/** What was typed into a form that had to close. */
export interface UnsentForm<Values> {
  values?: Values;
}

/** Keeps what people had typed into forms that had to close, as long as the page is open. */
@Service()
export class UnsentForms {
  private readonly forms = new Map<string, UnsentForm<unknown>>();

  constructor() {
    inject(ServiceBus)
      .on('ResetData')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.forms.clear());
  }

  /**
   * Call it when the form opens. By the time it closes somebody else may be signed in, who must not find its values.
   */
  of<Values>(name: string): UnsentForm<Values> {
    const form = this.forms.get(name) ?? {};
    this.forms.set(name, form);
    return form as UnsentForm<Values>;
  }
}
