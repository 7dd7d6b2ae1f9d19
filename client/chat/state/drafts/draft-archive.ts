import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { Enclosure } from './enclosure';
import { ReplyContext } from './reply-context';

const STORAGE_KEY = 'message-drafts';
const MAX_DRAFTS = 100;
/** Far below what a browser gives one site. */
const MAX_CHARACTERS = 500_000;

/** What left a composer. */
export interface OutgoingText {
  readonly text: string;
  readonly reply: ReplyContext | undefined;
  readonly enclosures?: readonly Enclosure[];
  /** It had come back before, and nothing was changed in it. */
  readonly isSentAgain?: boolean;
  /** The time of the newest message that its chat had before; nothing when that isn't known. */
  readonly after?: string;
}

export interface KeptDraft {
  /** Names person, org and chat. */
  readonly key: string;
  readonly text: string;
  readonly source?: string;
  readonly reply?: ReplyContext;
  readonly enclosures?: readonly Enclosure[];
  /** The beginning of the text, as far as it has been sent before. */
  readonly returned?: string;
  /** The page closed before the service had answered these. */
  readonly unanswered?: readonly OutgoingText[];
}

/** Drafts outlast the page. Only the latest are kept, of all who use this browser together. */
export class DraftArchive {
  read(key: string): KeptDraft | undefined {
    return this.readAll().find((draft) => draft.key === key);
  }

  /** Other tabs write here too: only the given ones change. */
  write(drafts: readonly KeptDraft[]): void {
    const keys = new Set(drafts.map(({ key }) => key));
    const isWorthKeeping = ({ text, enclosures, unanswered }: KeptDraft) =>
      text.trim() || enclosures?.length || unanswered?.length;
    const others = this.readAll().filter(({ key }) => !keys.has(key));
    const latest = latestOf([...drafts.filter(isWorthKeeping), ...others]);
    if (latest.length > 0) {
      BrowserStorageService.setLocalStorageItem(STORAGE_KEY, JSON.stringify(latest));
    } else {
      BrowserStorageService.removeLocalStorageItem(STORAGE_KEY);
    }
  }

  private readAll(): readonly KeptDraft[] {
    try {
      const kept: unknown = JSON.parse(BrowserStorageService.getLocalStorageItem(STORAGE_KEY) ?? '[]');
      return Array.isArray(kept) ? kept.filter(isKeptDraft) : [];
    } catch {
      return [];
    }
  }
}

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
