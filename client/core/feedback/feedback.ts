/**
 * The texts of a confirmation. A button shows when its label isn't empty. `undefined` as a label removes the
 * button, while a label that isn't given has its default.
 */
export interface ConfirmationData {
  title?: string;
  subTitle?: string;
  message?: string;
  /** Shows the message in the quieter text colour. */
  messageIsSecondary?: boolean;
  /** "OK" by default; none beside a danger button. */
  primaryButton?: string | undefined;
  /** "Cancel" by default. */
  secondaryButton?: string | undefined;
  tertiaryButton?: string | undefined;
  dangerButton?: string | undefined;
  showSecondaryButton?: boolean;
  /** Adds the header's close button. */
  allowDismiss?: boolean;
}

/**
 * Toasts and dialogs for the layers below the component kit, which implements them (`provideFeedback`). From
 * the kit upwards, `NotificationService` and `DialogService` do the same and more.
 */
export abstract class Feedback {
  /** A toast that closes by itself. */
  abstract showSuccess(message: string): void;
  /** A toast with the reason behind the message: a text, or a failed request whose body tells it. */
  abstract showError(message: string, error?: unknown): void;
  /** A message with one button. Nothing waits for the answer. */
  abstract alert(message: string, title: string, buttonText?: string): void;
  /** Like `alert`, with a danger button. */
  abstract alertDanger(message: string, title: string, buttonText?: string): void;
  /** Runs `onYes` after the primary or danger button, else `onNo`; finishes after that call. */
  abstract confirm(data: ConfirmationData, onYes?: () => void, onNo?: () => void): Promise<void>;
}
