/*
 * Edits a copy of a group's name and icon, and sends it only on saving. Whether dialog data holds
 * a group decides between creating and updating, as well as the titles and button names. The
 * `values` signal is the model of the form: fields write to it, the icon selector shows it, and
 * `send` reads it. Both the primary button and submission of the form go through `save`, which
 * checks validity before `send` runs within the closing action.
 */
import { Component, inject, signal } from '@angular/core';
import { FormField, form } from '@angular/forms/signals';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { UserGroup } from '@common/protocol/people-records';

import { GroupIconSelectorComponent } from './group-icon-selector.component';
import { GROUP_NAME_ERRORS, groupNameRules } from './group-name';

export interface GroupNameDialogData {
  /** Undefined for a new group. */
  readonly group?: UserGroup;
}

/** Creates a user group, or gives one another name and icon. Closes with the group's id. */
@Component({
  selector: 'halvio-user-group-name-dialog',
  imports: [
    DialogComponent,
    FocusOnShowDirective,
    FormField,
    GroupIconSelectorComponent,
    InputFieldDirective,
  ],
  template: `
    <vyn-dialog
      [mainTitle]="group ? 'Edit Group' : 'Create Group'"
      [primaryButtonName]="group ? 'Save' : 'Create'"
      [action]="action"
      [primaryButtonDisabled]="fields().invalid()"
      (primaryButtonClicked)="save()"
    >
      <form (submit)="$event.preventDefault(); save()">
        <div>
          <input
            type="text"
            label="Group name"
            placeholder="Group Name"
            autocomplete="off"
            vynFocusOnShow
            [customErrorMessages]="nameErrors"
            [formField]="fields.name"
          />
        </div>
        <div role="group" aria-labelledby="halvio-group-icon">
          <p class="input-label no-description" id="halvio-group-icon">Group Icon</p>
          <halvio-user-group-icon-selector
            [iconColor]="values().iconColor"
            [iconEmoji]="values().iconEmoji"
            (iconColorChange)="fields.iconColor().value.set($event)"
            (iconEmojiChange)="fields.iconEmoji().value.set($event)"
          />
        </div>
        <button type="submit" hidden></button>
      </form>
    </vyn-dialog>
  `,
  styles: `
    form {
      display: grid;
      gap: 20px;
    }
  `,
})
export class GroupNameDialogComponent {
  /**
   * The data may be null as well as lack a group; both mean a new one. It is read once, so later
   * changes to the group don't reach the open dialog.
   */
  protected readonly group = inject<GroupNameDialogData | null>(MAT_DIALOG_DATA)?.group;
  private readonly groups = inject(UserGroupsFacade);
  protected readonly action = new ClosingAction();
  protected readonly nameErrors = GROUP_NAME_ERRORS;

  /**
   * Must stand before `fields`, which takes this signal as its model. `??` keeps a stored colour 0
   * and replaces only missing values.
   */
  protected readonly values = signal({
    name: this.group?.name ?? '',
    iconEmoji: this.group?.iconEmoji ?? 'group',
    iconColor: this.group?.iconColor ?? 0,
  });
  protected readonly fields = form(this.values, (path) =>
    groupNameRules(path.name, () => this.groups.namesBeside(this.group?.id)),
  );

  protected save(): void {
    // Needed although the button is disabled for invalid fields, because Enter submits the form
    // through its hidden button.
    if (this.fields().valid()) {
      void this.action.run(() => this.send());
    }
  }

  private async send(): Promise<string | undefined> {
    const { name, iconEmoji, iconColor } = this.values();
    if (!this.group) {
      // Trimmed here because the field keeps the spaces as typed, while the check for taken names
      // ignores them.
      return this.groups.createGroup(name.trim(), iconEmoji, iconColor);
    }
    await this.groups.updateGroup(this.group.id, { name: name.trim(), iconEmoji, iconColor });
    return this.group.id;
  }
}
