import { join } from 'node:path';

import type { Chromium } from '../windows/chromium';
import type { Desk } from '../desk';

interface Question {
  readonly message: string;
  readonly buttons: string[];
  readonly cancelId?: number;
}

/** What the app asks a person outside its pages. */
export class Dialog {
  constructor(
    private readonly desk: Desk,
    private readonly chromium: Chromium,
    private readonly home: string,
  ) {}

  /** Nobody sees it. Whoever runs the app by hand finds the file in the home folder. */
  async showSaveDialog({ defaultPath }: { readonly defaultPath: string }) {
    const byHand = this.chromium.isHeadless ? '' : join(this.home, defaultPath);
    const filePath = this.desk.saveTo ?? byHand;
    return { canceled: !filePath, filePath };
  }

  /** With a window for its first value or without one. */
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
