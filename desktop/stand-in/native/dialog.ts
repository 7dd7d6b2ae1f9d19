import { join } from 'node:path';

import type { Chromium } from '../windows/chromium';
import type { Desk } from '../desk';

interface Question {
  readonly message: string;
  readonly buttons: string[];
  readonly cancelId?: number;
}

/** Dialogs of the system. */
export class Dialog {
  constructor(
    private readonly desk: Desk,
    private readonly chromium: Chromium,
    private readonly home: string,
  ) {}

  /** Shows no dialog. When the app is used by hand, the file is saved in the home folder. */
  async showSaveDialog({ defaultPath }: { readonly defaultPath: string }) {
    const byHand = this.chromium.isHeadless ? '' : join(this.home, defaultPath);
    const filePath = this.desk.saveTo ?? byHand;
    return { canceled: !filePath, filePath };
  }

  /** The first argument may be a window. */
  showMessageBoxSync(...values: [...window: [object?], question: Question]): number {
    const { message, buttons, cancelId = 0 } = values.at(-1) as Question;
    this.desk.questions.push({ message, buttons });
    const answer = this.desk.answer === undefined ? -1 : buttons.indexOf(this.desk.answer);
    this.desk.answer = undefined;
    return answer < 0 ? cancelId : answer;
  }

  showErrorBox(title: string, message: string): void {
    console.error(`${title}: ${message}`);
  }
}
