import {
  Component,
  DestroyRef,
  OnInit,
  booleanAttribute,
  computed,
  inject,
  input,
  output,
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

/** The composer in place of a message's text. */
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
      (messageTextChange)="edits.keep(message(), $event)"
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
  /** The edit has ended: its text goes to the service, or was given up. */
  readonly done = output();

  protected readonly chats = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly auth = inject(AuthFacade);
  private readonly dialogs = inject(DialogService);
  protected readonly edits = inject(UnsavedEdits);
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

  ngOnInit(): void {
    const begun = this.edits.get(this.message());
    if (begun === undefined && this.edits.has(this.message().id)) {
      // That edit was begun on a text which the message no longer has.
      this.edits.forget(this.message().id);
    }
    this.text = begun ?? editableText(this.message());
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

  protected save(text: string): void {
    const message = this.message();
    const { chatId, id } = message;
    if (leavesNothing(message, text)) {
      void this.dialogs.confirm(
        {
          title: 'Delete Message',
          message: 'Are you sure you want to delete this message?',
          dangerButton: 'Delete',
          primaryButton: undefined,
        },
        () => {
          this.end();
          // A toast tells of a failure.
          this.store.deleteMessage(chatId, id).catch(() => undefined);
        },
      );
    } else {
      void this.edits.save(message, text, this.store.editMessage(chatId, withText(message, text)));
      this.done.emit();
    }
  }

  protected end(): void {
    this.edits.forget(this.message().id);
    // The conversation may have gone on to another chat while the person was asked.
    if (!this.lifetime.destroyed) {
      this.done.emit();
    }
  }
}
