import { Component, Signal, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { AudienceEntry, audienceEntryKey } from '@client/orgs/audience/audience-entry';
import { audienceMentionMatch } from '@client/orgs/audience/audience-mention-match';
import { ChipListInputComponent } from '@client/ui-kit/chip-list/chip-list-input.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';

/** Both lists may change while the dialog is open. */
export interface CallInviteDialogData {
  readonly candidates: Signal<readonly AudienceEntry[]>;
  /** Those who are in the call already. */
  readonly excludeUserIds: Signal<readonly string[]>;
}

/** Picks colleagues to ring into a running call. Closes with their ids. */
@Component({
  selector: 'halvio-call-invite-dialog',
  imports: [ChipListInputComponent, DialogComponent],
  template: `
    <vyn-dialog
      mainTitle="Add people to call"
      primaryButtonName="Add to call"
      secondaryButtonName="Cancel"
      [customButtonHandlers]="true"
      [primaryButtonDisabled]="!canSubmit()"
      (primaryButtonClicked)="submit()"
      (secondaryButtonClicked)="handle.close()"
    >
      <vyn-tiptap-chip-list-input
        shouldAutoFocus
        placeholder="Add people"
        [searchProperties]="['name', 'description', 'searchedText']"
        [items]="pickerOptions()"
        [toMentionMatch]="toMentionMatch"
        [fromMentionMatch]="toEntry"
        [selectedItems]="selectedOptions()"
        (selectedItemsChange)="chosen.set($event)"
        (submitChips)="submit()"
      />
      <p>They'll be rung and can join this call only. They won't be added to the conversation.</p>
    </vyn-dialog>
  `,
  styles: `
    p {
      margin: 12px 0 0;
      color: var(--color-text-secondary);
      font: var(--type-second-line);
    }
  `,
})
export class CallInviteDialogComponent {
  private readonly data = inject<CallInviteDialogData>(MAT_DIALOG_DATA);
  protected readonly handle = inject<MatDialogRef<unknown, readonly string[]>>(MatDialogRef);
  private readonly currentUserId = inject(AuthFacade).currentUserId;

  protected readonly pickerOptions = computed(() => {
    const excluded = new Set([...this.data.excludeUserIds(), this.currentUserId()]);
    return this.data.candidates().filter(({ kind, id }) => kind === 'User' && !excluded.has(id));
  });
  private readonly optionsByKey = computed(
    () => new Map(this.pickerOptions().map((option) => [audienceEntryKey(option), option])),
  );
  protected readonly chosen = signal<readonly AudienceEntry[]>([]);
  /** Without those who have come into the call meanwhile. */
  protected readonly selectedOptions = computed(() =>
    this.chosen().filter((option) => this.optionsByKey().has(audienceEntryKey(option))),
  );
  protected readonly canSubmit = computed(() => this.selectedOptions().length > 0);

  protected readonly toMentionMatch = audienceMentionMatch;
  protected readonly toEntry = ({ id }: MentionMatch) => this.optionsByKey().get(id ?? '');

  protected submit(): void {
    if (this.canSubmit()) {
      this.handle.close(this.selectedOptions().map(({ id }) => id));
    }
  }
}
