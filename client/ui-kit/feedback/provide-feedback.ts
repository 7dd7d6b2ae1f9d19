import { Injector, Provider, Service, inject } from '@angular/core';

import { ConfirmationData, Feedback } from '@client/core/feedback/feedback';
import { FirstScreen } from '@client/core/first-screen/first-screen';
import { LoggerService } from '@client/core/logging/logger.service';
import { importAgain } from '@client/core/utils/async/import-again';

/** Loads toasts and dialogs only after the first screen, because the sign-in page rarely needs them. */
@Service()
export class LateFeedback extends Feedback {
  private readonly injector = inject(Injector);
  private readonly logger = inject(LoggerService);
  private kit?: Feedback;

  constructor() {
    super();
    // Loaded in advance: many toasts report an outage, during which they couldn't be loaded any more.
    void inject(FirstScreen)
      .idle()
      .then(() => this.use(() => undefined));
  }

  /** For pages that have toasts and dialogs from the start: an outage can't keep them away there. */
  register(kit: Feedback): void {
    this.kit = kit;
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
    this.kit ??= await this.load();
    await (this.kit && speak(this.kit));
  }

  private async load(): Promise<Feedback | undefined> {
    try {
      const { KitFeedback } = await importAgain(() => import('./kit-feedback'));
      return this.injector.get(KitFeedback);
    } catch (error) {
      this.logger.error('[Feedback] Toasts and dialogs could not be loaded', error);
      return undefined;
    }
  }
}

export function provideFeedback(): Provider {
  return { provide: Feedback, useExisting: LateFeedback };
}
