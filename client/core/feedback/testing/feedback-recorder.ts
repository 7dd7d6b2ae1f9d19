import { Provider } from '@angular/core';

import { ConfirmationData, Feedback } from '../feedback';

/** Stands in for the kit in unit tests: keeps what was said, and answers confirmations with `answer`. */
export class FeedbackRecorder extends Feedback {
  readonly successes: string[] = [];
  readonly errors: { message: string; error?: unknown }[] = [];
  readonly alerts: string[] = [];
  readonly confirmations: ConfirmationData[] = [];
  answer = true;

  override showSuccess(message: string): void {
    this.successes.push(message);
  }

  override showError(message: string, error?: unknown): void {
    this.errors.push(error === undefined ? { message } : { message, error });
  }

  override alert(message: string): void {
    this.alerts.push(message);
  }

  override alertDanger(message: string): void {
    this.alerts.push(message);
  }

  override async confirm(data: ConfirmationData, onYes?: () => void, onNo?: () => void): Promise<void> {
    this.confirmations.push(data);
    await Promise.resolve();
    (this.answer ? onYes : onNo)?.();
  }
}

export function provideFeedbackRecorder(recorder = new FeedbackRecorder()): Provider {
  return { provide: Feedback, useValue: recorder };
}
