import { Service, Type, inject } from '@angular/core';

import { Feedback } from '@client/core/feedback/feedback';

import { LoadComponent } from '../commands/loaded-component.component';

/** Opens dialogs whose code is loaded when it is first needed. */
@Service()
export class LoadedDialogs {
  private readonly feedback = inject(Feedback);

  open(load: LoadComponent, show: (dialog: Type<unknown>) => unknown): void {
    load().then(show, (error: unknown) =>
      this.feedback.showError("This couldn't be opened. Please try again.", error),
    );
  }
}
