import { Component, inject, signal } from '@angular/core';
import { FormField, form, validate } from '@angular/forms/signals';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { ConversationKind } from '@common/protocol/chat-enums';
import { ChatSection } from '@common/protocol/chat-records';

export interface NameSectionDialogData {
  /** The sections whose names are already taken. */
  readonly existingSections: readonly ChatSection[];
  /** The section to rename; missing for a new one. */
  readonly sectionToEdit?: ChatSection;
  readonly type: ConversationKind;
  /** Called with the new section's id before the dialog closes. */
  readonly onCreated?: (sectionId: string) => unknown;
}

const LONGEST = 36;

/** Creates or renames a section of the left bar. */
@Component({
  selector: 'halvio-name-section-dialog',
  imports: [DialogComponent, FocusOnShowDirective, FormField, InputFieldDirective],
  template: `
    <vyn-dialog
      [mainTitle]="edited ? 'Rename ' + edited.name : 'Name your section'"
      [primaryButtonName]="edited ? 'Rename section' : 'Create section'"
      [action]="action"
      [primaryButtonDisabled]="!section().valid()"
      (primaryButtonClicked)="save()"
    >
      @if (!edited) {
        <p class="hint">
          Give your custom section a name. Only you will be able to see this section and add channels, chats,
          or apps.
        </p>
      }
      <form (submit)="$event.preventDefault(); save()">
        <input
          type="text"
          placeholder="e.g. Announcements, Front Office"
          aria-label="Section name"
          autocomplete="off"
          vynFocusOnShow
          [customErrorMessages]="errors"
          [formField]="section.name"
        />
      </form>
    </vyn-dialog>
  `,
  styles: `
    .hint {
      margin-bottom: 16px;
      color: var(--color-text-secondary);
    }
  `,
})
export class NameSectionDialogComponent {
  private readonly dialogData = inject<NameSectionDialogData>(MAT_DIALOG_DATA);
  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);

  protected readonly action = new ClosingAction();
  protected readonly edited = this.dialogData.sectionToEdit;

  private readonly values = signal({ name: this.edited?.name ?? '' });
  protected readonly errors = {
    blank: 'Name is required.',
    tooLong: `Name must be shorter than ${LONGEST} characters.`,
  };
  protected readonly section = form(this.values, (path) =>
    validate(path.name, ({ value }) => {
      const name = value().trim();
      const kind = !name
        ? 'blank'
        : name.length > LONGEST
          ? 'tooLong'
          : this.isTaken(name)
            ? 'duplicate'
            : undefined;
      return kind && { kind };
    }),
  );

  protected save(): void {
    if (this.section().valid()) {
      void this.action.run(() => (this.edited ? this.rename(this.edited) : this.create()));
    }
  }

  private async rename({ id }: ChatSection): Promise<boolean> {
    await this.store.renameSection(id, this.values().name);
    return true;
  }

  private async create(): Promise<string | undefined> {
    const id = await this.data.createSection(this.values().name, this.dialogData.type);
    if (id) {
      await this.dialogData.onCreated?.(id);
    }
    return id;
  }

  private isTaken(name: string): boolean {
    return this.dialogData.existingSections.some(
      (section) => section.name === name && section.name !== this.edited?.name,
    );
  }
}
