/*
 * Lets the person choose a space, then a conversation in it, and shares one library file there
 * with an optional message and pin. The choice is held as a space key and a chat id, and the
 * lists, the target and its members are computed from these and the live list of targets. A
 * conversation that drops out of that list thus stops being the target without any clean-up.
 * Sending goes through the sharing service, whose outcome either closes the dialog or becomes the
 * error text.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { MatTooltip } from '@angular/material/tooltip';

import { TiptapMessageInputComponent } from '@client/chat/composer/tiptap-message-input.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { libraryPathLabel } from '@client/files/library-store/library-entries';
import { LibraryFileStore } from '@client/files/library-store/library-file-store';
import { AttachmentUtils } from '@client/files/records/attachment-utils';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { SelectComponent } from '@client/ui-kit/select/select.component';

import { LibraryFileIconComponent } from '../panel/library-file-icon.component';
import { LibraryShareDialogData } from './library-share';
import { LIBRARY_SHARE_ERROR_TEXTS, LibraryShareOutcome, LibraryShareService } from './library-share.service';
import { LibraryShareTarget, LibraryShareTargets } from './share-targets';

/** The key for all direct messages, which stand among the spaces. */
const DIRECT_MESSAGES_KEY = 'DirectMessages';

/**
 * A channel without a space has a null `spaceId` too and shares the key of the direct messages:
 * null gives 'DirectMessages', 's1' gives 's1'.
 */
const spaceKeyOf = ({ spaceId }: LibraryShareTarget): string => spaceId ?? DIRECT_MESSAGES_KEY;

/** Shares a file of the library into a conversation, with a message and a pin if wanted. */
@Component({
  selector: 'halvio-library-share-dialog',
  imports: [
    DialogComponent,
    FormsModule,
    LibraryFileIconComponent,
    MatTooltip,
    SelectComponent,
    TiptapMessageInputComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './share-dialog.component.html',
  styleUrl: './share-dialog.component.scss',
})
export class ShareDialogComponent {
  private readonly data = inject<LibraryShareDialogData>(MAT_DIALOG_DATA);
  protected readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);
  protected readonly chats = inject(HalvioDataState);
  private readonly sharing = inject(LibraryShareService);
  private readonly targets = inject(LibraryShareTargets).targets;
  private readonly library = inject(LibraryFileStore).fileMap;

  /**
   * The entry in the store wins over the data passed in, so a rename shows while the dialog is
   * open. Without an entry, the passed name and neutral defaults stand in.
   */
  protected readonly file = computed(() => {
    const { libraryFileId: id, fileName } = this.data.file;
    const entry = this.library().get(id);
    return {
      id,
      version: entry?.version ?? 0,
      hasThumbnail: entry?.hasThumbnail ?? false,
      name: entry?.fileName ?? fileName,
      icon: AttachmentUtils.fileTypeIcon(entry?.mimeType),
      location: entry ? libraryPathLabel(entry) : 'Org Library',
    };
  });

  /**
   * Read once, when the dialog is created. If no chat id was passed, or it isn't among the
   * targets, both the space and the conversation start out unchosen.
   */
  private readonly preselected = this.targets().find(({ chatId }) => chatId === this.data.chatId);
  protected readonly spaceKey = signal(this.preselected && spaceKeyOf(this.preselected));
  private readonly chatId = signal(this.preselected?.chatId);
  protected readonly text = signal('');
  protected readonly pin = signal(false);
  protected readonly isSharing = signal(false);
  private readonly outcome = signal<LibraryShareOutcome>(undefined);
  protected readonly error = computed(() => {
    const outcome = this.outcome();
    return outcome && LIBRARY_SHARE_ERROR_TEXTS[outcome];
  });

  /**
   * Offers just the spaces that hold at least one target, in the order of the chat state, with the
   * direct messages last.
   */
  protected readonly spaces = computed(() => {
    const used = new Set(this.targets().map(spaceKeyOf));
    const spaces = this.chats.spaces().flatMap(({ id, name }) => (id && used.has(id) ? [{ id, name }] : []));
    return used.has(DIRECT_MESSAGES_KEY)
      ? [...spaces, { id: DIRECT_MESSAGES_KEY, name: 'Direct messages' }]
      : spaces;
  });
  protected readonly noun = computed(() =>
    this.spaceKey() === DIRECT_MESSAGES_KEY ? 'conversation' : 'channel',
  );
  /**
   * Empty until a space is chosen, since no target has an undefined key.
   */
  protected readonly options = computed(() =>
    this.targets().filter((target) => spaceKeyOf(target) === this.spaceKey()),
  );
  /** The chosen conversation; nothing once the person may no longer write there. */
  protected readonly target = computed(() => this.options().find(({ chatId }) => chatId === this.chatId()));

  /**
   * Leaves out ended memberships and deactivated users. A user whose `isActive` is undefined
   * counts as active.
   */
  protected readonly memberIds = computed(() => {
    const { memberships = [] } = this.chats.channelMap().get(this.target()?.chatId ?? '') ?? {};
    return memberships
      .filter(({ endedDateTime, user }) => !endedDateTime && user.isActive !== false)
      .map(({ user }) => user.id);
  });
  /**
   * True for channels and also while no target is chosen. A direct message needs at least two
   * remaining members.
   */
  protected readonly hasGroupMentions = computed(
    () => this.target()?.isChannel !== false || this.memberIds().length > 1,
  );

  protected chooseSpace(key: string): void {
    // Choosing the same space again must not throw away the conversation and the pin.
    if (key !== this.spaceKey()) {
      this.spaceKey.set(key);
      this.chatId.set(undefined);
      this.pin.set(false);
      this.outcome.set(undefined);
    }
  }

  protected chooseChat(chatId: string): void {
    this.chatId.set(chatId);
    this.outcome.set(undefined);
    // `target` is computed from the id set above, so this asks about the new conversation, not the
    // previous one.
    if (!this.target()?.canPin) {
      this.pin.set(false);
    }
  }

  protected async share(): Promise<void> {
    const target = this.target();
    if (!target || this.isSharing()) {
      return;
    }
    this.isSharing.set(true);
    this.outcome.set(undefined);
    // Takes the target read at the start, so a later change of the choice can't redirect the file.
    // The pin is checked against `canPin` again, as that right may have gone since the box was
    // ticked.
    const outcome = await this.sharing.share({
      file: { libraryFileId: this.file().id, fileName: this.file().name },
      chatId: target.chatId,
      text: this.text(),
      pin: this.pin() && target.canPin,
    });
    this.isSharing.set(false);
    this.outcome.set(outcome);
    // No outcome means success. Otherwise the dialog stays open with its text, so the person can
    // try again.
    if (!outcome) {
      this.dialog.close();
    }
  }
}
