import {
  DOCUMENT,
  Signal,
  WritableSignal,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { EventUtils } from '@client/core/utils/event-utils';
import { PersonSettingsFacade } from '@client/orgs/person-settings/person-settings.facade';
import { ArrowUpBehavior } from '@common/protocol/people-records';

import { ControlKey } from '../../composer/control-key';
import { TiptapMessageInputComponent } from '../../composer/tiptap-message-input.component';
import { ChannelContext } from '../../screen-state/conversation/channel-context';
import { ChatDraft } from '../../screen-state/drafts/chat-draft';
import { MessageListComponent } from '../list/message-list.component';
import { UnsavedEdits } from '../message/edit/unsaved-edits';
import { ShownConversation } from '../view/shown-conversation';
import { commandOfLetter } from './message-letters';
import { messageAbove, messageBelow, ownMessageBefore } from './message-walk';

/** A message shows at the latest so long after the service has accepted it. */
const ARRIVAL_MS = 1000;

/** The parts of the conversation that the keyboard moves between. */
interface KeyboardPlaces {
  readonly composer: Signal<TiptapMessageInputComponent | undefined>;
  readonly draft: Signal<ChatDraft | undefined>;
  readonly list: Signal<MessageListComponent | undefined>;
  readonly editingMessageId: WritableSignal<string | undefined>;
}

/**
 * Leads by arrow keys from the composer through the messages and back. In the main view letters act on the message
 * that has the keyboard, or whose menu is open. Create it in a field: it uses `inject`.
 */
export class MessageKeys {
  private readonly shown = inject(ShownConversation);
  /** Only the main view takes letters, since two views may show the same message. */
  private readonly takesLetters = inject(ChannelContext).isPrimary;
  private readonly userId = inject(AuthFacade).currentUserId;
  private readonly arrowUpBehavior = inject(PersonSettingsFacade).arrowUpBehavior;
  private readonly edits = inject(UnsavedEdits);

  private readonly focusedId = linkedSignal<string, string | undefined>({
    source: this.shown.draftKey,
    computation: () => undefined,
  });
  readonly focusedMessageId = this.focusedId.asReadonly();
  private readonly openMenuId = signal<string | undefined>(undefined);
  /** The message whose menu is open. When a message goes away, its menu goes without telling. */
  private readonly menuMessageId = computed(() => {
    const openId = this.openMenuId();
    return openId && this.shown.messages().some(({ id }) => id === openId) ? openId : undefined;
  });
  readonly hasMenu = computed(() => this.menuMessageId() !== undefined);
  /** What was just sent and doesn't show yet: the own message before it, and whether the person wants to edit it. */
  private readonly arriving = linkedSignal<string, { after?: string; isToEdit?: boolean } | undefined>({
    source: this.shown.draftKey,
    computation: () => undefined,
  });

  constructor(private readonly places: KeyboardPlaces) {
    const document = inject(DOCUMENT);
    // Catches the letter before an open menu does, which would look for an entry that begins with it.
    fromEvent<KeyboardEvent>(document, 'keydown', { capture: true })
      .pipe(takeUntilDestroyed())
      .subscribe((event) => this.handleFocusedMessageKeydown(event));
    fromEvent(document, 'click')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.focusedId.set(undefined));
    effect((onCleanup) => {
      const [arriving, draft] = [this.arriving(), places.draft()];
      if (!arriving || !draft) {
        return;
      }
      // A text that couldn't be sent is in the draft again.
      if (!draft.isEmpty) {
        this.arriving.set(undefined);
      } else if (this.newestOwn() !== arriving.after) {
        untracked(() => this.endArrival());
      } else if (!draft.isWaiting) {
        // Some commands leave no message, so the wait ends after a while.
        const timer = setTimeout(() => this.endArrival(), ARRIVAL_MS);
        onCleanup(() => clearTimeout(timer));
      }
    });
  }

  private endArrival(): void {
    const isToEdit = this.arriving()?.isToEdit;
    this.arriving.set(undefined);
    // Files can take minutes to go out, and meanwhile the person may be writing elsewhere.
    if (isToEdit && this.places.composer()?.isFocused()) {
      this.editPreviousMessage();
    }
  }

  /** The person has sent a message. Until it shows, the arrow key that edits the newest one waits for it. */
  expectSent(): void {
    this.arriving.set({ after: this.newestOwn() });
  }

  handleMessageContextMenuOpenChange({ messageId, open }: { messageId: string; open: boolean }): void {
    if (open) {
      this.openMenuId.set(messageId);
    } else if (this.openMenuId() === messageId) {
      this.openMenuId.set(undefined);
    }
  }

  /** The Tab key can bring the keyboard to a message, or take it away from there. */
  followFocus({ target }: FocusEvent): void {
    const place = target as Element;
    const messageId = place.closest('[message-id]')?.getAttribute('message-id') ?? undefined;
    if (place.matches('.message:focus-visible')) {
      this.focusedId.set(messageId);
    } else if (messageId !== this.focusedId()) {
      this.focusedId.set(undefined);
    }
  }

  /** A key that the composer has told of, or one that was pressed on a message. */
  handleControlKeyEntered(key: ControlKey): void {
    const isUnchanged = !this.places.composer()?.hasChange();
    const focusedId = this.focusedId();
    if (key === 'CtrlArrowUp' && isUnchanged) {
      this.editPreviousMessage();
    } else if (focusedId !== undefined) {
      if (key === 'ArrowUp') {
        this.focus(messageAbove(this.shown.messages(), focusedId));
      } else if (key === 'ArrowDown') {
        this.focus(messageBelow(this.shown.messages(), focusedId));
      } else if (key === 'Escape') {
        this.goToComposer();
      }
    } else if (key === 'ArrowUp' && isUnchanged) {
      if (this.arrowUpBehavior() === ArrowUpBehavior.Edit) {
        this.editPreviousMessage();
      } else {
        this.focus(messageAbove(this.shown.messages(), undefined));
      }
    }
  }

  /** Begins the edit of a message, or ends it: the next key is for the composer then. */
  edit(messageId: string | undefined): void {
    const { editingMessageId } = this.places;
    const isEnd = editingMessageId() !== undefined && messageId === undefined;
    editingMessageId.set(messageId);
    if (isEnd) {
      this.goToComposer();
    }
  }

  private editPreviousMessage(): void {
    const { editingMessageId } = this.places;
    this.focusedId.set(undefined);
    if (this.arriving() && editingMessageId() === undefined) {
      this.arriving.update((arriving) => ({ ...arriving, isToEdit: true }));
    } else {
      this.edit(ownMessageBefore(this.shown.messages(), this.userId(), editingMessageId()));
    }
  }

  private newestOwn(): string | undefined {
    return ownMessageBefore(this.shown.messages(), this.userId(), undefined);
  }

  goToComposer(): void {
    this.focusedId.set(undefined);
    this.places.composer()?.setFocus();
  }

  private focus(messageId: string | undefined): void {
    if (messageId === undefined) {
      this.goToComposer();
    } else {
      this.focusedId.set(messageId);
      this.places.list()?.focusMessage(messageId);
    }
  }

  private handleFocusedMessageKeydown(event: KeyboardEvent): void {
    if (this.leadsOnFromEdit(event)) {
      take(event);
      this.editPreviousMessage();
      return;
    }
    const menuId = this.menuMessageId();
    const messageId = menuId ?? this.focusedId();
    const row = messageId === undefined ? undefined : this.places.list()?.rowOf(messageId);
    // Keys in a dialog, a search field or a button of the message are not for the message.
    const isForMessage = menuId !== undefined || (row !== undefined && row.contains(event.target as Node));
    if (!messageId || !row || !isForMessage || event.altKey || isControl(event.target, menuId)) {
      return;
    }
    const hasCommandKey = event.ctrlKey || event.metaKey;
    if (menuId === undefined && ['ArrowUp', 'ArrowDown', 'Escape'].includes(event.key)) {
      take(event);
      this.handleControlKeyEntered(
        event.key === 'ArrowUp' && hasCommandKey ? 'CtrlArrowUp' : (event.key as ControlKey),
      );
    } else if (this.takesLetters && event.key.length === 1 && !hasCommandKey) {
      this.act(event, messageId, row);
    }
  }

  /** The key that began an edit goes on to the message before, as long as nothing has been changed. */
  private leadsOnFromEdit({ key, ctrlKey, metaKey, target }: KeyboardEvent): boolean {
    const id = this.places.editingMessageId();
    return (
      id !== undefined &&
      key === 'ArrowUp' &&
      (ctrlKey || metaKey) &&
      !this.edits.has(id) &&
      Boolean(
        this.places
          .list()
          ?.rowOf(id)
          ?.contains(target as Node),
      )
    );
  }

  private act(event: KeyboardEvent, messageId: string, row: HTMLElement): void {
    const list = this.places.list();
    const actions = list?.actionsOf(messageId);
    const run = actions && commandOfLetter(EventUtils.commandKey(event), actions, row);
    const hasMenu = this.hasMenu();
    if (!run) {
      // On a message other letters do nothing; the menu has its own use for them.
      if (!hasMenu) {
        take(event);
      }
      return;
    }
    take(event);
    this.focusedId.set(undefined);
    if (hasMenu) {
      list?.closeContextMenuForMessage(messageId);
    } else {
      this.places.composer()?.setFocus();
    }
    run();
  }
}

function isControl(target: EventTarget | null, menuId: string | undefined): boolean {
  return (
    menuId === undefined &&
    target instanceof Element &&
    target.closest('button, input, textarea, [contenteditable=true], [role=button]') !== null
  );
}

function take(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
