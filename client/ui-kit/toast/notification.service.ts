import { Service, inject } from '@angular/core';
import {
  MatSnackBar,
  MatSnackBarHorizontalPosition,
  MatSnackBarVerticalPosition,
} from '@angular/material/snack-bar';

import { NotificationsMessageComponent, ToastData } from './notifications-message.component';
import { toastText } from './toast-text';

const DURATION_MS = 3000;

/** The short notices with which commands report success or failure. */
@Service()
export class NotificationService {
  private readonly snackBar = inject(MatSnackBar);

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
    this.snackBar.openFromComponent(NotificationsMessageComponent, {
      data,
      ...placement,
      politeness: data.type === 'error' ? 'assertive' : 'polite',
      panelClass: 'vyn-toast',
    });
  }
}
