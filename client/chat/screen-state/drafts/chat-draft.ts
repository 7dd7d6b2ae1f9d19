import { computed, signal } from '@angular/core';

import { GuidUtils } from '@client/core/utils/guid-utils';

import { KeptDraft, OutgoingText } from './draft-archive';
import { attachmentsIn } from './draft-attachment';
import { Enclosure } from './enclosure';
import { ReplyContext } from './reply-context';
import { givenBack, withoutPart } from '../../store/messages/posting/given-back';

export interface DraftContent {
  readonly text: string;
  /** The message's text when its edit began. */
  readonly source?: string;
  /** The chat of the message that is being edited, or under which a thread is being started. */
  readonly parentChatId?: string;
  readonly reply?: ReplyContext;
  /** What goes out with the text, in the order in which it was added. */
  readonly enclosures: readonly Enclosure[];
}

/** What one person has begun to write in one chat of one org. It stays theirs, whoever is signed in later. */
export class ChatDraft {
  private readonly held = signal<DraftContent>({ text: '', enclosures: [] });
  readonly content = this.held.asReadonly();
  /** Keeps its value while only the text changes. */
  readonly enclosures = computed(() => this.held().enclosures);
  readonly attachments = computed(() => attachmentsIn(this.enclosures()));
  /** Ends when the last message has left or failed. */
  private lastDeparture: Promise<unknown> = Promise.resolve();
  private readonly underWay = signal<readonly OutgoingText[]>([]);
  private leftBehind: readonly OutgoingText[];
  /** The beginning of the text that has come back after failures, as long as it is unchanged. */
  private returned: string;
  private returnedEnclosures: readonly Enclosure[] = [];
  private untouched: boolean;

  constructor(
    readonly key: string,
    kept: KeptDraft | undefined,
    private readonly onChange: (draft: ChatDraft, isEmptied?: boolean) => void,
  ) {
    const { text = '', source, parentChatId, reply, enclosures = [] } = kept ?? {};
    this.held.set({ text, source, parentChatId, reply, enclosures });
    this.leftBehind = kept?.unanswered ?? [];
    this.returned = kept?.returned ?? '';
    this.untouched = text !== '';
  }

  /**
   * The id of the chat that the draft belongs to, or of the message under which a thread is being started.
   */
  get chatId(): string {
    return this.key.slice(this.key.lastIndexOf('/') + 1);
  }

  /** A draft that holds only a reply counts as empty. */
  get isEmpty(): boolean {
    return isEmpty(this.held());
  }

  /**
   * Whether other tabs have had all of this, by what was stored before they changed it. They may have written on, or
   * changed a text that this page has only shown.
   */
  isSharedBy(stored: KeptDraft | undefined): boolean {
    const { text, enclosures } = this.held();
    const isStored = ({ id }: Enclosure) => stored?.enclosures?.some((enclosure) => enclosure.id === id);
    return this.untouched || (!!stored?.text.startsWith(text) && enclosures.every(isStored));
  }

  /** Empties the draft after another tab has sent or emptied it. */
  drop(): void {
    this.untouched = false;
    this.returned = '';
    this.held.set({ text: '', enclosures: [] });
  }

  change(content: Partial<DraftContent>): void {
    const wasEmpty = this.isEmpty;
    this.untouched = false;
    this.held.update((before) => ({ ...before, ...content }));
    if (!this.held().text.startsWith(this.returned)) {
      this.returned = '';
      this.returnedEnclosures = [];
    }
    this.onChange(this, this.isEmpty && !wasEmpty);
  }

  /**
   * Adds something to the draft, even if its text has been sent meanwhile: then it goes out with the next
   * one. Only a feature that removes it again by itself needs to give an id.
   */
  enclose(enclosure: Omit<Enclosure, 'id'> & { readonly id?: string }): void {
    this.change({ enclosures: [...this.held().enclosures, { id: GuidUtils.createGuid(), ...enclosure }] });
  }

  removeEnclosure(id: string): void {
    this.change({ enclosures: this.held().enclosures.filter((enclosure) => enclosure.id !== id) });
  }

  /**
   * Empties the draft and gives what it held, so that a second Enter finds nothing to send. With the content of an
   * earlier moment, only that leaves; what was added since stays.
   */
  takeOut(text = this.held().text, meant = this.held()): OutgoingText {
    const held = this.held();
    const { reply } = meant;
    const enclosures = held.enclosures.filter((enclosure) => meant.enclosures.includes(enclosure));
    const isSentAgain =
      !isEmpty({ text, enclosures }) &&
      this.typedSince(text) !== undefined &&
      enclosures.every((enclosure) => this.returnedEnclosures.includes(enclosure));
    this.change({
      text: held.text === meant.text ? '' : held.text,
      reply: held.reply === reply ? undefined : held.reply,
      enclosures: held.enclosures.filter((enclosure) => !enclosures.includes(enclosure)),
    });
    return { text, reply, ...(enclosures.length > 0 && { enclosures }), ...(isSentAgain && { isSentAgain }) };
  }

  /**
   * Puts back what couldn't be sent: before what was typed since, after what had been sent earlier. A reply
   * that the draft holds by now stays.
   */
  giveBack({ text, reply, enclosures = [] }: OutgoingText): void {
    const held = this.held();
    const since = this.typedSince();
    const earlier = since === undefined ? '' : this.returned;
    const isEarlier = (enclosure: Enclosure) => this.returnedEnclosures.includes(enclosure);
    const returnedEnclosures = [...held.enclosures.filter(isEarlier), ...enclosures];
    const added = held.enclosures.filter((enclosure) => !isEarlier(enclosure));
    this.returned = givenBack(earlier, text);
    this.returnedEnclosures = returnedEnclosures;
    this.change({
      text: givenBack(this.returned, since ?? held.text),
      reply: held.reply ?? reply,
      enclosures: [...returnedEnclosures, ...added],
    });
  }

  /**
   * Drops what had come back but turns out to have arrived, unless the person has changed it since. Other texts that had
   * come back with it stay, and so does what was typed behind them.
   */
  dropReturned({ text, reply, enclosures = [] }: OutgoingText): void {
    const held = this.held();
    const [others, since] = [withoutPart(this.returned, text), this.typedSince()];
    const isUnchanged = held.enclosures.every((enclosure) => this.returnedEnclosures.includes(enclosure));
    if (since !== undefined && others !== undefined && isUnchanged) {
      this.returned = others;
      this.change({
        text: givenBack(others, since),
        enclosures: held.enclosures.filter((enclosure) => !enclosures.includes(enclosure)),
        reply: held.reply === reply ? undefined : held.reply,
      });
    }
  }

  /** What a text holds behind all that has come back. Undefined if that was changed. */
  private typedSince(text = this.held().text): string | undefined {
    const start = `${this.returned}\n\n`;
    return text === this.returned ? '' : text.startsWith(start) ? text.slice(start.length) : undefined;
  }

  /** Moves everything to another draft, behind what that one holds already. */
  moveTo(other: ChatDraft): void {
    const { text, reply, enclosures = [] } = this.takeOut();
    const held = other.content();
    other.change({
      text: givenBack(held.text, text),
      reply: held.reply ?? reply,
      enclosures: [...held.enclosures, ...enclosures],
    });
  }

  /**
   * Notes a text as under way until the returned function is called, since the page may close before the
   * answer.
   */
  sends(outgoing: OutgoingText): () => void {
    this.underWay.update((all) => [...all, outgoing]);
    return () => this.underWay.update((all) => all.filter((one) => one !== outgoing));
  }

  /** Lets a message leave. `leave` gets the departure of the message before, which it must not overtake. */
  async inTurn<Result>(leave: (former: Promise<unknown>) => Promise<Result>): Promise<Result> {
    const departure = leave(this.lastDeparture);
    // A message that fails at once must not let the next one pass those that still wait.
    this.lastDeparture = Promise.allSettled([this.lastDeparture, departure]);
    return departure;
  }

  /**
   * Texts that an earlier page has sent without learning whether they arrived. Only the first caller gets
   * them.
   */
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

  /**
   * The draft as it is stored. Texts under way are added only when the page closes: until then it handles
   * them itself, and other tabs must not.
   */
  toKeep(isClosing = false): KeptDraft {
    const { text, source, parentChatId, reply, enclosures } = this.held();
    const unanswered = [...this.leftBehind, ...(isClosing ? this.underWay() : [])]
      .map((outgoing) => ({ ...outgoing, enclosures: lasting(outgoing.enclosures) }))
      .filter((outgoing) => !isEmpty(outgoing));
    return {
      key: this.key,
      text,
      source,
      parentChatId,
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

/** The enclosures as they can be stored. */
function lasting(enclosures: readonly Enclosure[] = []): readonly Enclosure[] | undefined {
  const kept = enclosures.flatMap(({ toKeep, ...enclosure }) =>
    toKeep ? { ...enclosure, content: toKeep(), isKept: true } : enclosure.isKept ? enclosure : [],
  );
  return kept.length > 0 ? kept : undefined;
}
