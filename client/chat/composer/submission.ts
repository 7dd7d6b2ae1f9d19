import { Signal } from '@angular/core';

import { ComposerCommands } from './composer-commands';
import { ComposerText } from './composer-text';
import { ComposerEnclosures } from './enclosures/composer-enclosures';

/** What the parent of a composer decides about sending, and what it is told. */
export interface SubmissionSetting {
  readonly isAllowed: Signal<boolean>;
  /** An edit may submit an empty text, which deletes the message. */
  readonly isEdit: Signal<boolean>;
  readonly submitting: () => void;
  readonly submit: (text: string) => void;
}

/** Hands a finished text to the screen around the composer. */
export class Submission {
  constructor(
    private readonly text: ComposerText,
    private readonly enclosures: ComposerEnclosures,
    private readonly commands: ComposerCommands,
    private readonly setting: SubmissionSetting,
  ) {}

  submit(): void {
    const isEdit = this.setting.isEdit();
    // In an edit that changes nothing, plain addresses stay as they are.
    if (!isEdit || this.text.hasChange()) {
      this.text.editor()?.linkAddresses();
    }
    const plainText = this.text.plainText();
    const isAlone = this.enclosures.shown().length === 0;
    if (this.commands.tryRun(plainText, this.text, () => this.submit())) {
      return;
    }
    const hasSomething = plainText || !isAlone || isEdit;
    if (hasSomething && this.setting.isAllowed() && this.enclosures.areReady()) {
      const text = this.text.finish();
      this.setting.submitting();
      this.setting.submit(text);
    }
  }

  handleEditSubmit(): void {
    if (this.text.hasChange()) {
      this.text.editor()?.linkAddresses();
    }
    this.setting.submit(this.text.markdown());
  }
}
