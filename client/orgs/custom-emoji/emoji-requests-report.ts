import { inject } from '@angular/core';

import { StillBelongs } from '@client/core/facade/generation';
import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';

export interface ReportTexts {
  /** Texts of toasts; without one there is no toast. */
  readonly success?: string;
  readonly failure?: string;
  readonly log: string;
}

/** Runs requests about emoji and reports how they ended. It never throws. */
export class EmojiRequestsReport {
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  /** Resolves to whether the request succeeded. Somebody who has left the org meanwhile gets no toast. */
  async run(texts: ReportTexts, belongs: StillBelongs, request: () => Promise<unknown>): Promise<boolean> {
    try {
      await request();
      if (texts.success && belongs()) {
        this.feedback.showSuccess(texts.success);
      }
      return true;
    } catch (error) {
      this.logger.error(`[CustomEmojisFacade] ${texts.log}`, error);
      if (texts.failure && belongs()) {
        this.feedback.showError(texts.failure, error);
      }
      return false;
    }
  }
}
