import { Component, DestroyRef, ElementRef, computed, inject, linkedSignal, viewChild } from '@angular/core';
import { FormField, form } from '@angular/forms/signals';
import { MatDialogRef } from '@angular/material/dialog';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { minToTimeString } from '@client/orgs/user-status/status-duration';
import { StatusEmojiComponent } from '@client/orgs/user-status/status-emoji.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DateTimePickerComponent } from '@client/ui-kit/date-time/date-time-picker.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { EmojiSearchService } from '@client/ui-kit/emoji/emoji-search.service';
import { VynEmojiService } from '@client/ui-kit/emoji/panel/vyn-emoji.service';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Emoji_Duotone } from '@client/ui-kit/icons';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { PresenceStatus } from '@common/protocol/chat-enums';
import { UserStatus } from '@common/protocol/people-records';

import {
  CannedStatus,
  StatusForm,
  cannedStatuses,
  durationChoices,
  followStatus,
  formOf,
  statusOf,
} from './status-form';

/** Sets, changes or clears the person's own status. */
@Component({
  selector: 'halvio-user-status-dialog',
  imports: [
    ButtonComponent,
    CollapseComponent,
    DateTimePickerComponent,
    DialogComponent,
    FocusOnShowDirective,
    FormField,
    InputFieldDirective,
    SelectComponent,
    StatusEmojiComponent,
  ],
  templateUrl: './user-status-dialog.component.html',
  styleUrl: './user-status-dialog.component.scss',
})
export class UserStatusDialogComponent {
  private readonly auth = inject(AuthFacade);
  private readonly emojiPanel = inject(VynEmojiService);
  private readonly skinTone = inject(EmojiSearchService).getEmojiSkinTone;
  protected readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  protected readonly icons = { Emoji_Duotone };
  protected readonly presences = Object.values(PresenceStatus);
  protected readonly durationText = minToTimeString;

  protected readonly current = this.auth.currentStatus;
  protected readonly values = linkedSignal<UserStatus | undefined, StatusForm>({
    source: this.current,
    computation: followStatus,
  });
  protected readonly fields = form(this.values);
  protected readonly isFilled = computed(() => !!(this.values().status.trim() || this.values().emoji));
  protected readonly durations = computed(() => durationChoices(this.current()));
  protected readonly canned = computed(() => cannedStatuses(this.skinTone()));

  private readonly clearAfter = computed(() => this.values().clearAfter);
  protected readonly pickedTime = computed(() =>
    this.clearAfter() ? new Date(this.clearAfter()) : new Date(),
  );
  protected readonly endsInPast = computed(
    () =>
      this.values().durationInMinutes === 'custom' &&
      this.clearAfter() !== '' &&
      this.pickedTime().getTime() <= Date.now(),
  );

  constructor() {
    inject(DestroyRef).onDestroy(() => this.emojiPanel.hideEmojiPanel());
  }

  protected pickEmoji(event: MouseEvent): void {
    this.emojiPanel.showPanel(
      undefined,
      event,
      ({ colons }) => {
        this.change({ emoji: colons });
        this.emojiPanel.hideEmojiPanel();
      },
      true,
    );
  }

  protected choose({ emoji, text, minutes }: CannedStatus): void {
    this.change({ emoji, status: text, durationInMinutes: minutes ?? 'never' });
    this.focusField();
  }

  protected change(changes: Partial<StatusForm>): void {
    this.values.update((values) => ({ ...values, ...changes }));
  }

  /** Saves the form. The status may have ended since the dialog was opened, so its present state decides. */
  protected handleSave(): void {
    const isNew = !this.current();
    if (this.endsInPast() || (isNew && !this.isFilled())) {
      return;
    }
    if (!this.isFilled()) {
      this.auth.clearUserStatus();
    } else if (isNew) {
      this.auth.setUserStatus(statusOf(this.values()));
    } else {
      this.auth.patchUserStatus(statusOf(this.values()));
    }
    this.dialog.close();
  }

  protected handleClear(): void {
    this.auth.clearUserStatus();
    this.values.set(formOf(undefined));
    this.focusField();
  }

  /** Moves the focus, since the button that was pressed disappears. */
  private focusField(): void {
    this.field().nativeElement.focus();
  }
}
