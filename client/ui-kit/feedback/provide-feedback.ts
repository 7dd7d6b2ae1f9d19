import { Injector, Provider, Service, inject } from '@angular/core';

import { ConfirmationData, Feedback } from '@client/core/feedback/feedback';
import { FirstScreen } from '@client/core/first-screen/first-screen';
import { LoggerService } from '@client/core/logging/logger.service';
import { importAgain } from '@client/core/utils/async/import-again';

/** Loads toasts and dialogs only after the first screen, because the sign-in page rarely needs them. */
@Service()
class LateFeedback extends Feedback {
  private readonly injector = inject(Injector);
  private readonly logger = inject(LoggerService);

  constructor() {
    super();
    // Loaded in advance: many toasts report an outage, during which they couldn't be loaded any more.
    void inject(FirstScreen)
      .idle()
      .then(() => this.use(() => undefined));
  }

  override showSuccess(message: string): void {
    void this.use((kit) => kit.showSuccess(message));
  }

  override showError(message: string, error?: unknown): void {
    void this.use((kit) => kit.showError(message, error));
  }

  override alert(message: string, title: string, buttonText?: string): void {
    void this.use((kit) => kit.alert(message, title, buttonText));
  }

  override alertDanger(message: string, title: string, buttonText?: string): void {
    void this.use((kit) => kit.alertDanger(message, title, buttonText));
  }

  override confirm(data: ConfirmationData, onYes?: () => void, onNo?: () => void): Promise<void> {
    return this.use((kit) => kit.confirm(data, onYes, onNo));
  }

  private async use(speak: (kit: Feedback) => void | Promise<void>): Promise<void> {
    const loaded = await importAgain(() => import('./kit-feedback')).catch((error: unknown) =>
      this.logger.error('[Feedback] Toasts and dialogs could not be loaded', error),
    );
    if (loaded) {
      await speak(this.injector.get(loaded.KitFeedback));
    }
  }
}

export function provideFeedback(): Provider {
  return { provide: Feedback, useExisting: LateFeedback };
}
