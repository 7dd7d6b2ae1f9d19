import { Service, inject } from '@angular/core';
import {
  MatSnackBar,
  MatSnackBarHorizontalPosition,
  MatSnackBarRef,
  MatSnackBarVerticalPosition,
} from '@angular/material/snack-bar';

import { NotificationsMessageComponent, ToastData } from './notifications-message.component';
import { toastText } from './toast-text';

const DURATION_MS = 3000;

/**
 * The short notices with which commands report success or failure. There is room for one: the newest, but a success
 * waits until the failure that shows has been there for its time.
 */
@Service()
export class NotificationService {
  private readonly snackBar = inject(MatSnackBar);
  private shownFailure: MatSnackBarRef<unknown> | undefined;
  private showNext: (() => void) | undefined;

  showSuccess(
    message: string,
    duration = DURATION_MS,
    horizontalPosition: MatSnackBarHorizontalPosition = 'center',
    verticalPosition: MatSnackBarVerticalPosition = 'top',
  ): void {
    this.show({ message, type: 'success' }, { duration, horizontalPosition, verticalPosition });
  }

  /** `error` is the reason as a text, or the failed request whose body tells it. */
  showError(
    message: string,
    error?: unknown,
    duration = DURATION_MS,
    horizontalPosition: MatSnackBarHorizontalPosition = 'center',
    verticalPosition: MatSnackBarVerticalPosition = 'top',
  ): void {
    this.show(
      { message: toastText(message, error), type: 'error' },
      { duration, horizontalPosition, verticalPosition },
    );
  }

  private show(
    data: ToastData,
    placement: {
      duration: number;
      horizontalPosition: MatSnackBarHorizontalPosition;
      verticalPosition: MatSnackBarVerticalPosition;
    },
  ): void {
    const isFailure = data.type === 'error';
    if (this.shownFailure && !isFailure) {
      this.showNext = () => this.show(data, placement);
      return;
    }
    const toast = this.snackBar.openFromComponent(NotificationsMessageComponent, {
      data,
      ...placement,
      politeness: isFailure ? 'assertive' : 'polite',
      panelClass: 'vyn-toast',
    });
    if (isFailure) {
      this.shownFailure = toast;
      toast.afterDismissed().subscribe(() => this.endFailure(toast));
    }
  }

  private endFailure(toast: MatSnackBarRef<unknown>): void {
    if (this.shownFailure === toast) {
      this.shownFailure = undefined;
      this.showNext?.();
      this.showNext = undefined;
    }
  }
}
