import {
  Component,
  DestroyRef,
  OnInit,
  booleanAttribute,
  computed,
  inject,
  input,
  output,
  signal,
} from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatMessage } from '@common/protocol/chat-records';

import { ControlKey } from '../../../composer/control-key';
import { TiptapMessageInputComponent } from '../../../composer/tiptap-message-input.component';
import { HalvioDataState } from '../../../screen-state/halvio-data-state';
import { HalvioFacade } from '../../../store/halvio-facade';
import { editableText, leavesNothing, withText } from './edited-message';
import { UnsavedEdits } from './unsaved-edits';

/** The composer in place of a message's text. It stays until the service has taken the edit. */
@Component({
  selector: 'halvio-message-editor',
  imports: [TiptapMessageInputComponent],
  template: `
    <halvio-tiptap-message-input
      inputType="edit"
      placeholder="Edit message"
      editingExisting
      includeEditButtons
      [channelId]="message().chatId"
      [userIds]="mentionUserIds()"
      [mentionChannels]="chats.mentionableChannels()"
      [enableGroupMentions]="hasGroups()"
      [messageText]="text"
      (messageTextChange)="keep($event)"
      (submitMessage)="save($event)"
      (controlKeyEntered)="onKey($event)"
      (endEditMode)="end()"
    />
  `,
  styles: `
    :host {
      display: block;
      margin: 6px 0 4px;
    }

    // Beside "Cancel" and "Save" a thread has no room for tools.
    :host(.in-thread) {
      --composer-tools-width: 100%;
    }
  `,
  host: { '[class.in-thread]': 'isThreadMessage()', '(keydown.escape)': 'leaveByButton($event)' },
})
export class MessageEditorComponent implements OnInit {
  readonly message = input.required<ChatMessage>();
  readonly isThreadMessage = input(false, { transform: booleanAttribute });
  /** The edit has ended: it was saved or given up, or the message was deleted. */
  readonly done = output();

  protected readonly chats = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly auth = inject(AuthFacade);
  private readonly dialogs = inject(DialogService);
  private readonly edits = inject(UnsavedEdits);
  private readonly lifetime = inject(DestroyRef);

  private readonly chat = computed(() => this.chats.channelMap().get(this.message().chatId));
  protected readonly mentionUserIds = computed(() =>
    (this.chat()?.memberships ?? [])
      .filter(({ user, endedDateTime }) => !endedDateTime && user.id !== this.auth.currentUserId())
      .map(({ user }) => user.id),
  );
  protected readonly hasGroups = computed(
    () => this.chat()?.type !== ChatTypes.Direct || this.mentionUserIds().length > 1,
  );

  protected text = '';
  private source = '';
  private readonly isSaving = signal(false);

  ngOnInit(): void {
    this.source = editableText(this.message());
    const begun = this.edits.get(this.message().id, this.source);
    if (begun === undefined && this.edits.has(this.message().id)) {
      // That edit was begun on a text which the message no longer has.
      this.edits.forget(this.message().id);
    }
    this.text = begun ?? this.source;
  }

  protected keep(text: string): void {
    this.edits.keep(this.message(), { source: this.source, text });
  }

  protected onKey(key: ControlKey): void {
    if (key === 'Escape') {
      this.end();
    }
  }

  /**
   * Escape on a button ends the edit. In the text the composer reports the key itself, unless it has another
   * use for it.
   */
  protected leaveByButton({ target }: Event): void {
    if ((target as Element).closest('button')) {
      this.end();
    }
  }

  /** When the service refuses the edit, the editor stays open with the text. */
  protected async save(text: string): Promise<void> {
    const { chatId, id } = this.message();
    if (this.isSaving()) {
      return;
    }
    if (leavesNothing(this.message(), text)) {
      void this.dialogs.confirm(
        {
          title: 'Delete Message',
          message: 'Are you sure you want to delete this message?',
          dangerButton: 'Delete',
          primaryButton: undefined,
        },
        () => void this.run(() => this.store.deleteMessage(chatId, id)),
      );
    } else {
      await this.run(() => this.store.editMessage(chatId, withText(this.message(), text)));
    }
  }

  protected end(): void {
    this.edits.forget(this.message().id);
    // The conversation may have gone on to another chat while the edit was saved.
    if (!this.lifetime.destroyed) {
      this.done.emit();
    }
  }

  private async run(command: () => Promise<void>): Promise<void> {
    this.isSaving.set(true);
    try {
      await command();
      this.end();
    } catch {
      // A toast has reported the failure.
    } finally {
      this.isSaving.set(false);
    }
  }
}
