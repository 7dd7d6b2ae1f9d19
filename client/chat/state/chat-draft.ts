import { signal } from '@angular/core';

import { KeptDraft, OutgoingText } from './draft-archive';
import { givenBack } from './given-back';
import { ReplyContext } from './reply-context';

/** A file that was picked and not sent yet. */
export interface DraftAttachment {
  readonly fileId: string;
  readonly file: File;
}

export interface DraftContent {
  readonly text: string;
  readonly reply?: ReplyContext;
  readonly attachments?: readonly DraftAttachment[];
}

/** What one person has begun to write in one chat of one org. It stays theirs, whoever is signed in later. */
export class ChatDraft {
  private readonly held = signal<DraftContent>({ text: '' });
  readonly content = this.held.asReadonly();
  private readonly underWay = signal<readonly OutgoingText[]>([]);
  private leftBehind: readonly OutgoingText[];
  /** What has come back so far, and is still in front of the draft. */
  private returned: string;

  constructor(
    readonly key: string,
    kept: KeptDraft | undefined,
    private readonly onChange: (draft: ChatDraft) => void,
  ) {
    this.held.set({ text: kept?.text ?? '', reply: kept?.reply });
    this.leftBehind = kept?.unanswered ?? [];
    this.returned = kept?.returned ?? '';
  }

  change(content: Partial<DraftContent>): void {
    this.held.update((before) => ({ ...before, ...content }));
    if (!this.held().text.startsWith(this.returned)) {
      this.returned = '';
    }
    this.onChange(this);
  }

  /** Everything leaves at once: a second Enter finds nothing. */
  takeOut(text = this.held().text): OutgoingText {
    const { reply } = this.held();
    const isSentAgain = text !== '' && text === this.returned;
    this.change({ text: '', reply: undefined });
    return { text, reply, ...(isSentAgain && { isSentAgain }) };
  }

  /** In front of what was typed since, behind what was sent earlier. What the draft answers already stays so. */
  giveBack({ text, reply }: OutgoingText): void {
    const held = this.held();
    const isInFront = held.text === this.returned || held.text.startsWith(`${this.returned}\n\n`);
    const earlier = isInFront ? this.returned : '';
    const since = held.text.slice(earlier.length).replace(/^\n\n/, '');
    this.returned = givenBack(earlier, text);
    this.change({ text: givenBack(this.returned, since), reply: held.reply ?? reply });
  }

  /** Kept until the returned function is called: the page may close before there is an answer. */
  sends(outgoing: OutgoingText): () => void {
    this.underWay.update((all) => [...all, outgoing]);
    return () => this.underWay.update((all) => all.filter((one) => one !== outgoing));
  }

  /** What an earlier page has sent without learning whether it arrived. For the first who asks. */
  takeLeftBehind(): readonly OutgoingText[] {
    const left = this.leftBehind;
    if (left.length > 0) {
      this.leftBehind = [];
      this.onChange(this);
    }
    return left;
  }

  get isWaiting(): boolean {
    return this.underWay().length > 0;
  }

  /** While the page is open it looks after what is under way itself; other tabs must not. */
  toKeep(isClosing: boolean): KeptDraft {
    const { text, reply } = this.held();
    const unanswered = [...this.leftBehind, ...(isClosing ? this.underWay() : [])];
    return {
      key: this.key,
      text,
      reply,
      ...(unanswered.length > 0 && { returned: this.returned, unanswered }),
    };
  }
}
