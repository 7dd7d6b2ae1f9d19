import { inject } from '@angular/core';

import { StillBelongs } from '@client/core/facade/generation';
import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';

export interface ReportTexts {
  /** Toasts; without a text there is none. */
  readonly success?: string;
  readonly failure?: string;
  readonly log: string;
}

/** Runs the requests about emoji and tells how they ended: nothing is thrown to whoever asked. */
export class EmojiRequestsReport {
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  /** Answers with whether it went well. Who has left the org hears nothing more of it. */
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
