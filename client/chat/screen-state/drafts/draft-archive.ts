import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { Enclosure } from './enclosure';
import { ReplyContext } from './reply-context';

export const STORAGE_KEY = 'message-drafts';
const MAX_DRAFTS = 100;
/** The most that is stored, in characters: far below what a browser lets one site store. */
const MAX_CHARACTERS = 500_000;

/** What was taken out of a draft to be sent. */
export interface OutgoingText {
  readonly text: string;
  readonly reply: ReplyContext | undefined;
  readonly enclosures?: readonly Enclosure[];
  /** The text, or its beginning, had failed before and is sent again unchanged. */
  readonly isSentAgain?: boolean;
  /** The time of the newest message in the chat before this was sent; nothing when that isn't known. */
  readonly after?: string;
}

export interface KeptDraft {
  /** Names person, org and chat. */
  readonly key: string;
  /** Who has written it, since the key names the person differently in each org. */
  readonly personId?: string;
  readonly text: string;
  readonly source?: string;
  readonly parentChatId?: string;
  readonly reply?: ReplyContext;
  readonly enclosures?: readonly Enclosure[];
  /** The beginning of the text that was sent before and came back. */
  readonly returned?: string;
  /** Texts that the service hadn't answered when the page closed. */
  readonly unanswered?: readonly OutgoingText[];
}

/** Drafts outlast the page. Only the latest are kept, of all who use this browser together. */
export class DraftArchive {
  /** What this page has read or stored last, by the key of the draft. */
  private readonly known = new Map<string, string>();

  read(key: string): KeptDraft | undefined {
    const kept = this.readAll().find((draft) => draft.key === key);
    if (kept) {
      this.known.set(key, wordsOf(kept));
    }
    return kept;
  }

  /**
   * Changes only the given drafts, since other tabs write to the same storage. A draft that was emptied here stays if
   * another tab has written something else in it.
   */
  write(drafts: readonly KeptDraft[]): void {
    const given = new Map(drafts.map((draft) => [draft.key, draft]));
    const kept = drafts.filter(isWorthKeeping);
    const others = this.readAll().filter((stored) => {
      const draft = given.get(stored.key);
      return !draft || (!isWorthKeeping(draft) && this.known.get(stored.key) !== wordsOf(stored));
    });
    given.forEach((_, key) => this.known.delete(key));
    kept.forEach((draft) => this.known.set(draft.key, wordsOf(draft)));
    this.replace(latestOf([...kept, ...others]));
  }

  remove(isMeant: (draft: KeptDraft) => boolean): void {
    this.replace(this.readAll().filter((draft) => !isMeant(draft)));
  }

  private replace(drafts: readonly KeptDraft[]): void {
    if (drafts.length > 0) {
      BrowserStorageService.setLocalStorageItem(STORAGE_KEY, JSON.stringify(drafts));
    } else {
      BrowserStorageService.removeLocalStorageItem(STORAGE_KEY);
    }
  }

  readAll(): readonly KeptDraft[] {
    return draftsIn(BrowserStorageService.getLocalStorageItem(STORAGE_KEY));
  }
}

/** The drafts in a value of the storage, which other pages may have written. */
export function draftsIn(value: string | null): readonly KeptDraft[] {
  try {
    const kept: unknown = JSON.parse(value ?? '[]');
    return Array.isArray(kept) ? kept.filter(isKeptDraft) : [];
  } catch {
    return [];
  }
}

/** Those of the drafts that another tab has sent or emptied, and not those that only had to make room for newer ones. */
export function emptiedIn<Draft extends { toKeep(): KeptDraft }>(
  stored: readonly KeptDraft[],
  drafts: readonly Draft[],
): readonly Draft[] {
  const keys = new Set(stored.map(({ key }) => key));
  return drafts.filter((draft) => {
    const kept = draft.toKeep();
    return !keys.has(kept.key) && latestOf([...stored, kept]).includes(kept);
  });
}

const isWorthKeeping = ({ text, enclosures, unanswered }: KeptDraft) =>
  Boolean(text.trim() || enclosures?.length || unanswered?.length);

const wordsOf = ({ text, enclosures = [] }: KeptDraft) =>
  JSON.stringify([text, ...enclosures.map(({ id }) => id)]);

function latestOf(drafts: readonly KeptDraft[]): readonly KeptDraft[] {
  let characters = 0;
  return drafts
    .slice(0, MAX_DRAFTS)
    .filter((draft) => (characters += JSON.stringify(draft).length) <= MAX_CHARACTERS);
}

function isKeptDraft(value: unknown): value is KeptDraft {
  const { key, text } = (value ?? {}) as Partial<KeptDraft>;
  return typeof key === 'string' && typeof text === 'string';
}
