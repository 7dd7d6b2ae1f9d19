import { computed, signal } from '@angular/core';

import { GuidUtils } from '@client/core/utils/guid-utils';

import { KeptDraft, OutgoingText } from './draft-archive';
import { attachmentsIn } from './draft-attachment';
import { Enclosure } from './enclosure';
import { givenBack } from './given-back';
import { ReplyContext } from './reply-context';

export interface DraftContent {
  readonly text: string;
  /** What a message said that is being edited. */
  readonly source?: string;
  readonly reply?: ReplyContext;
  /** What goes out with the text, in the order in which it was added. */
  readonly enclosures: readonly Enclosure[];
}

/** What one person has begun to write in one chat of one org. It stays theirs, whoever is signed in later. */
export class ChatDraft {
  private readonly held = signal<DraftContent>({ text: '', enclosures: [] });
  readonly content = this.held.asReadonly();
  /** Typing doesn't touch them. */
  readonly enclosures = computed(() => this.held().enclosures);
  readonly attachments = computed(() => attachmentsIn(this.enclosures()));
  private readonly underWay = signal<readonly OutgoingText[]>([]);
  private leftBehind: readonly OutgoingText[];
  /** What has come back so far, and is still in front of the draft. */
  private returned: string;
  private returnedEnclosures: readonly Enclosure[] = [];

  constructor(
    readonly key: string,
    kept: KeptDraft | undefined,
    private readonly onChange: (draft: ChatDraft) => void,
  ) {
    const { text = '', source, reply, enclosures = [] } = kept ?? {};
    this.held.set({ text, source, reply, enclosures });
    this.leftBehind = kept?.unanswered ?? [];
    this.returned = kept?.returned ?? '';
  }

  /** An answer alone is none that anybody has begun to write. */
  get isEmpty(): boolean {
    return isEmpty(this.held());
  }

  change(content: Partial<DraftContent>): void {
    this.held.update((before) => ({ ...before, ...content }));
    if (!this.held().text.startsWith(this.returned)) {
      this.returned = '';
      this.returnedEnclosures = [];
    }
    this.onChange(this);
  }

  /**
   * Also when the text has been sent meanwhile: then it goes out with the next one. Only a feature that removes it
   * again by itself has to bring an id.
   */
  enclose(enclosure: Omit<Enclosure, 'id'> & { readonly id?: string }): void {
    this.change({ enclosures: [...this.held().enclosures, { id: GuidUtils.createGuid(), ...enclosure }] });
  }

  removeEnclosure(id: string): void {
    this.change({ enclosures: this.held().enclosures.filter((enclosure) => enclosure.id !== id) });
  }

  /** Everything leaves at once: a second Enter finds nothing. */
  takeOut(text = this.held().text): OutgoingText {
    const { reply, enclosures } = this.held();
    const isSentAgain =
      !isEmpty({ text, enclosures }) &&
      text === this.returned &&
      enclosures.every((enclosure) => this.returnedEnclosures.includes(enclosure));
    this.change({ text: '', reply: undefined, enclosures: [] });
    return { text, reply, ...(enclosures.length > 0 && { enclosures }), ...(isSentAgain && { isSentAgain }) };
  }

  /** In front of what was added since, behind what was sent earlier. What the draft answers already stays so. */
  giveBack({ text, reply, enclosures = [] }: OutgoingText): void {
    const held = this.held();
    const isInFront = held.text === this.returned || held.text.startsWith(`${this.returned}\n\n`);
    const earlier = isInFront ? this.returned : '';
    const since = held.text.slice(earlier.length).replace(/^\n\n/, '');
    const isEarlier = (enclosure: Enclosure) => this.returnedEnclosures.includes(enclosure);
    const returnedEnclosures = [...held.enclosures.filter(isEarlier), ...enclosures];
    const added = held.enclosures.filter((enclosure) => !isEarlier(enclosure));
    this.returned = givenBack(earlier, text);
    this.returnedEnclosures = returnedEnclosures;
    this.change({
      text: givenBack(this.returned, since),
      reply: held.reply ?? reply,
      enclosures: [...returnedEnclosures, ...added],
    });
  }

  /** Behind what the other draft holds already. */
  moveTo(other: ChatDraft): void {
    const { text, reply, enclosures = [] } = this.takeOut();
    const held = other.content();
    other.change({
      text: givenBack(held.text, text),
      reply: held.reply ?? reply,
      enclosures: [...held.enclosures, ...enclosures],
    });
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
    const { text, source, reply, enclosures } = this.held();
    const unanswered = [...this.leftBehind, ...(isClosing ? this.underWay() : [])]
      .map((outgoing) => ({ ...outgoing, enclosures: lasting(outgoing.enclosures) }))
      .filter((outgoing) => !isEmpty(outgoing));
    return {
      key: this.key,
      text,
      source,
      reply,
      enclosures: lasting(enclosures),
      ...(this.returned && { returned: this.returned }),
      ...(unanswered.length > 0 && { unanswered }),
    };
  }
}

function isEmpty({ text, enclosures = [] }: Pick<OutgoingText, 'text' | 'enclosures'>): boolean {
  return !text && enclosures.length === 0;
}

/** A file, say, ends with the page. */
function lasting(enclosures: readonly Enclosure[] = []): readonly Enclosure[] | undefined {
  const kept = enclosures.filter(({ isKept }) => isKept);
  return kept.length > 0 ? kept : undefined;
}
