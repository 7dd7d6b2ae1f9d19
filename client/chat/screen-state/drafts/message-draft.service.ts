import { DestroyRef, Service, inject, untracked } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { WindowToken } from '@client/core/environment/window-token';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { ChatDraft } from './chat-draft';
import { DraftArchive, KeptDraft, STORAGE_KEY, draftsIn, emptiedIn } from './draft-archive';
import { DraftAttachment, withAttachments } from './draft-attachment';
import { ReplyContext } from './reply-context';

/** Drafts are stored only after this pause, so that typing doesn't wait for the storage at each key. */
const KEEP_AFTER_MS = 300;

/**
 * What people have begun to write. Everybody finds only their own drafts, in the org where they wrote them, also after
 * a reload or when somebody else was signed in meanwhile. A file outlasts the page once the service has it.
 */
@Service()
export class MessageDraftService {
  private readonly auth = inject(AuthFacade);
  private readonly archive = new DraftArchive();
  private readonly drafts = new Map<string, ChatDraft>();
  private readonly unkept = new Set<ChatDraft>();
  private readonly displaced = new Set<ChatDraft>();
  /** The person to whom each owner of drafts belongs: people have another id in each org. */
  private readonly persons = new Map<string, string>();
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    const window = inject(WindowToken);
    const onClose = () => this.keep(true);
    const storageKey = BrowserStorageService.getStorageKey(STORAGE_KEY);
    const onStorage = ({ key, oldValue, newValue }: StorageEvent) =>
      key === storageKey && this.followOtherTabs(draftsIn(oldValue), draftsIn(newValue));
    window.addEventListener('pagehide', onClose);
    window.addEventListener('storage', onStorage);
    inject(DestroyRef).onDestroy(() => {
      window.removeEventListener('pagehide', onClose);
      window.removeEventListener('storage', onStorage);
      clearTimeout(this.timer);
    });
  }

  /**
   * The draft of whoever is signed in now; the returned draft stays theirs. Signals that call this follow a
   * change of person or org.
   */
  readonly of = (chatId: string): ChatDraft => this.at(`${this.owner()}/${chatId}`);

  /** The same person's draft in another chat. */
  readonly besides = ({ key }: ChatDraft, chatId: string): ChatDraft =>
    this.at(`${key.slice(0, key.lastIndexOf('/'))}/${chatId}`);

  /** All that the person has begun to write in these chats, edits and new threads included. */
  readonly within = (chatIds: ReadonlySet<string>): readonly ChatDraft[] => {
    const owner = `${this.owner()}/`;
    const isWithin = (key: string, parentChatId = '') =>
      key.startsWith(owner) && [key.slice(owner.length), parentChatId].some((id) => chatIds.has(id));
    for (const { key, parentChatId } of this.archive.readAll()) {
      if (isWithin(key, parentChatId)) {
        this.at(key);
      }
    }
    return [...this.drafts.values()].filter(({ key, content }) => isWithin(key, content().parentChatId));
  };

  readonly getMessageDraft = (chatId: string): string => this.of(chatId).content().text;
  readonly getAttachmentsDraft = (chatId: string) => this.of(chatId).attachments();

  readonly saveDraft = (chatId: string, text: string): void => this.of(chatId).change({ text });
  readonly saveAttachmentsDraft = (chatId: string, list: readonly DraftAttachment[] | undefined): void => {
    const draft = this.of(chatId);
    draft.change({ enclosures: withAttachments(draft.enclosures(), list) });
  };
  readonly saveReplyDraft = (chatId: string, reply: ReplyContext | undefined): void =>
    this.of(chatId).change({ reply });

  /**
   * Empties drafts that another tab has sent, so that nobody sends them again here. Where that was another text, there is
   * room again to store the one of this tab.
   */
  private followOtherTabs(before: readonly KeptDraft[], after: readonly KeptDraft[]): void {
    const stored = new Map(before.map((draft) => [draft.key, draft]));
    const held = [...this.drafts.values()].filter(({ isEmpty }) => !isEmpty);
    for (const draft of emptiedIn(after, held)) {
      if (draft.isSharedBy(stored.get(draft.key))) {
        draft.drop();
      } else {
        this.displaced.add(draft);
        this.timer ??= setTimeout(() => this.keep(false), KEEP_AFTER_MS);
      }
    }
  }

  /** Deletes all that the person has begun to write, in each of their orgs. */
  forgetOwn(): void {
    const [owner, personId] = [this.owner(), this.auth.currentPersonId()];
    const isOwn = (one: Pick<KeptDraft, 'key' | 'personId'>) =>
      ownerOf(one.key) === owner || (personId !== undefined && one.personId === personId);
    for (const key of [...this.drafts.keys()]) {
      if (isOwn({ key, personId: this.persons.get(ownerOf(key)) })) {
        this.drafts.delete(key);
      }
    }
    this.archive.remove(isOwn);
  }

  private owner(): string {
    const owner = `${this.auth.currentOrgId() ?? ''}/${this.auth.currentUserId() ?? ''}`;
    const personId = this.auth.currentPersonId();
    if (personId) {
      this.persons.set(owner, personId);
    }
    return owner;
  }

  private at(key: string): ChatDraft {
    let draft = this.drafts.get(key);
    if (!draft) {
      draft = untracked(() => new ChatDraft(key, this.archive.read(key), this.keepSoon));
      this.drafts.set(key, draft);
    }
    return draft;
  }

  private readonly keepSoon = (draft: ChatDraft, isEmptied = false): void => {
    this.unkept.add(draft);
    if (isEmptied) {
      // Other tabs have to see each text go, even if the next one is begun at once.
      this.keep(false);
    } else {
      this.timer ??= setTimeout(() => this.keep(false), KEEP_AFTER_MS);
    }
  };

  private keep(isClosing: boolean): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    // A file may have been uploaded since the draft was last changed.
    const isOpen = ({ isWaiting, enclosures }: ChatDraft) =>
      isWaiting || enclosures().some(({ toKeep }) => toKeep);
    const open = isClosing ? [...this.drafts.values()].filter(isOpen) : [];
    // Other tabs also empty drafts because the person has logged out there.
    const displaced = [...this.displaced].filter(({ key }) => ownerOf(key) === this.owner());
    // Leaves out drafts that are no longer held: after a log-out by choice, a text that comes back belongs to none.
    const drafts = [...new Set([...this.unkept, ...displaced, ...open])].filter(
      (draft) => this.drafts.get(draft.key) === draft,
    );
    this.unkept.clear();
    this.displaced.clear();
    if (drafts.length > 0) {
      this.archive.write(
        drafts.map((draft) => ({
          ...draft.toKeep(isClosing),
          personId: this.persons.get(ownerOf(draft.key)),
        })),
      );
    }
  }
}

const ownerOf = (key: string): string => key.slice(0, key.lastIndexOf('/'));
