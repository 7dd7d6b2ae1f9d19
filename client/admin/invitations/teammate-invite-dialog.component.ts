import { Component, computed, effect, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { LocationConfigService } from '@client/core/location/location-config.service';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogHold } from '@client/ui-kit/dialog/dialog-hold';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { FormValidators } from '@client/ui-kit/field/form-validators';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Icon } from '@client/ui-kit/icons';

import { CsvDropZoneComponent } from './csv-drop-zone.component';
import { CsvFileNameComponent } from './csv/csv-file-name.component';
import { CsvReader, ImportedFile } from './csv/csv-reader';
import { RowEdit, hasErrors, importedRow, withEdit } from './csv/import-rows';
import { ImportTableComponent } from './csv/import-table.component';
import { Invitations } from './invitations';

export interface TeammateInviteData {
  /** The main button's label while no file is loaded. */
  readonly primaryButton: string;
  readonly primaryButtonIcon: Icon;
  readonly isGuestInvite?: boolean;
}

const MAX_INVITE_EMAILS = 10;

/** Invites people by their addresses, or imports them from a file. */
@Component({
  selector: 'halvio-org-teammate-invite-dialog',
  imports: [
    CsvDropZoneComponent,
    CsvFileNameComponent,
    DialogComponent,
    FocusOnShowDirective,
    ImportTableComponent,
    InputFieldDirective,
    ReactiveFormsModule,
  ],
  templateUrl: './teammate-invite-dialog.component.html',
  styleUrl: './teammate-invite-dialog.component.scss',
})
export class TeammateInviteDialogComponent {
  private readonly data = inject<TeammateInviteData>(MAT_DIALOG_DATA);
  private readonly handle = inject<MatDialogRef<unknown>>(MatDialogRef);
  private readonly invitations = inject(Invitations);
  private readonly reader = inject(CsvReader);
  private readonly hold = new DialogHold();
  protected readonly action = new ClosingAction();

  protected readonly isGuestInvite = this.data.isGuestInvite ?? false;
  protected readonly rolesLocation = `${inject(LocationConfigService).documentationLocation}#roles`;

  protected readonly emails = new FormControl('', {
    nonNullable: true,
    validators: [FormValidators.emailCsv({ maxLength: MAX_INVITE_EMAILS }), FormValidators.required],
  });
  protected readonly emailErrors = {
    invalidEmails: 'One or more email addresses are invalid.',
    tooManyEmails: `You cannot invite more than ${MAX_INVITE_EMAILS} teammates at one time.`,
  };
  private readonly typed = toSignal(this.emails.valueChanges, { initialValue: '' });
  private readonly addresses = computed(() =>
    this.typed()
      .split(',')
      .map((address) => address.trim())
      .filter(Boolean),
  );

  /** The file whose people are shown. */
  protected readonly file = signal<ImportedFile | undefined>(undefined);
  protected readonly isReading = signal(false);

  protected readonly title = computed(() => {
    const file = this.file();
    if (file) {
      return `Invite ${file.users.length} teammates`;
    }
    return this.isGuestInvite ? 'Invite guests' : 'Invite your teammates';
  });
  protected readonly buttonName = computed(() => {
    const file = this.file();
    if (this.action.isRunning()) {
      return 'Sending Invites';
    }
    return file ? `Import ${file.users.length} users` : this.data.primaryButton;
  });
  protected readonly canSend = computed(() => {
    const file = this.file();
    if (this.action.isRunning() || this.isReading()) {
      return false;
    }
    return file ? !file.users.some(hasErrors) : this.addresses().length > 0 && this.emails.valid;
  });

  constructor() {
    effect(() => {
      const isWide = this.file() !== undefined || this.isReading();
      this.handle.updateSize(`min(${isWide ? 1100 : 480}px, 95vw)`);
    });
    // Escape or a click beside the dialog must not throw away what was typed or loaded.
    effect(() => {
      if (this.file() || this.isReading() || this.typed() || this.action.isRunning()) {
        this.hold.hold();
      } else {
        this.hold.release();
      }
    });
  }

  protected async read(file: File): Promise<void> {
    this.isReading.set(true);
    try {
      this.file.set(await this.reader.read(file, this.isGuestInvite));
    } finally {
      this.isReading.set(false);
    }
  }

  protected edit(edit: RowEdit): void {
    this.file.update((file) => file && { ...file, users: withEdit(file.users, edit, file.existingEmails) });
  }

  protected send(): void {
    if (this.canSend()) {
      void this.action.run(async () => {
        await this.sendAll();
        return true;
      });
    }
  }

  private sendAll(): Promise<void> {
    const file = this.file();
    if (file) {
      return this.invitations.bulkImportUsers(file.users.map(importedRow));
    }
    const addresses = this.addresses();
    return this.invitations.inviteUsers(
      this.isGuestInvite ? { newGuests: addresses } : { newUsers: addresses },
    );
  }
}
