/**
 * The texts of a confirmation. Each button shows when its label isn't empty. A label that is named
 * without a value takes that button away, where one that isn't named keeps its default.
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
 * How the layers below the component kit speak to the person in front of the screen. The kit fills it
 * (`provideFeedback`); from the kit upwards `NotificationService` and `DialogService` do the same and more.
 */
export abstract class Feedback {
  /** A toast that closes by itself. */
  abstract showSuccess(message: string): void;
  /** A toast with the reason behind the message: a text, or a failed request whose body tells it. */
  abstract showError(message: string, error?: unknown): void;
  /** One button, nothing to wait for. */
  abstract alert(message: string, title: string, buttonText?: string): void;
  /** The same with the danger button. */
  abstract alertDanger(message: string, title: string, buttonText?: string): void;
  /** Runs `onYes` after the primary or danger button, else `onNo`; finishes after that call. */
  abstract confirm(data: ConfirmationData, onYes?: () => void, onNo?: () => void): Promise<void>;
}
