import { ConfirmationData } from '@client/core/feedback/feedback';

import { Icon } from '../icons/icon';

/** What the frame reads from the data of its dialog, whatever else a screen puts there. */
export interface DialogData extends ConfirmationData {
  primaryButtonIcon?: Icon;
  secondaryButtonIcon?: Icon;
  tertiaryButtonIcon?: Icon;
  dangerButtonIcon?: Icon;
  /** The accessible name of a dialog that shows no title. */
  ariaLabel?: string;
  /** The element that tells screen readers what a confirmation asks; `DialogService` alone sets this. */
  descriptionId?: string;
  /** The kind of dialog; `DialogService` alone sets these. */
  isSpotlight?: boolean;
  isBAM?: boolean;
  isFullPage?: boolean;
  isPreview?: boolean;
}

/** Adds the default buttons. A field that the caller has given wins, even with `undefined` as its value. */
export function withDefaults(data: DialogData | null | undefined): DialogData {
  return {
    primaryButton: data?.dangerButton ? undefined : 'OK',
    secondaryButton: 'Cancel',
    allowDismiss: false,
    showSecondaryButton: true,
    ...data,
  };
}
