/*
 * Passes successes and errors to the toast service and alerts and confirmations to the dialog
 * service, and is imported dynamically by `LateFeedback`, so a static import of it elsewhere could
 * load both services before the first screen.
 */
import { Service, inject } from '@angular/core';

import { ConfirmationData, Feedback } from '@client/core/feedback/feedback';

import { DialogService } from '../dialog/dialog.service';
import { NotificationService } from '../toast/notification.service';

/** Shows the messages of the layers below the kit as toasts and dialogs. */
@Service()
export class KitFeedback extends Feedback {
  private readonly notifications = inject(NotificationService);
  private readonly dialogs = inject(DialogService);

  override showSuccess(message: string): void {
    this.notifications.showSuccess(message);
  }

  override showError(message: string, error?: unknown): void {
    this.notifications.showError(message, error);
  }

  override alert(message: string, title: string, buttonText?: string): void {
    this.dialogs.alert(message, title, buttonText);
  }

  override alertDanger(message: string, title: string, buttonText?: string): void {
    this.dialogs.alertDanger(message, title, buttonText);
  }

  /**
   * The promise is handed back because `LateFeedback` awaits it on behalf of its own caller.
   */
  override confirm(data: ConfirmationData, onYes?: () => void, onNo?: () => void): Promise<void> {
    return this.dialogs.confirm(data, onYes, onNo);
  }
}
