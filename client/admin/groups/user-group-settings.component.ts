/*
 * Connects a form for a group's name and icon to an autosave, with no save button. The form edits
 * `saved.values`, which the icon selector also displays, and the autosave gets functions for
 * reading the stored group, sending changes and naming invalid fields. Deletion is separate and
 * asks first. The two fields `saved` and `fields` refer to each other, so their order matters.
 */
import { Component, computed, inject, input } from '@angular/core';
import { FormField, form } from '@angular/forms/signals';

import { pauseForTyping } from '@client/chat/channel-details/place-name';
import { Autosave } from '@client/core/forms/autosave';
import { UserGroupLooks } from '@client/orgs/groups/user-groups-api';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { ExplainedButtonComponent } from '@client/ui-kit/button/explained-button.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { UserGroup } from '@common/protocol/people-records';

import { groupDeletion } from './delete-group';
import { GroupIconSelectorComponent } from './group-icon-selector.component';
import { GROUP_NAME_ERRORS, groupNameRules } from './group-name';

/**
 * Keeps just the three editable properties and fills in a missing icon or colour, so stored and
 * edited values have the same shape. A stored colour 0 is kept.
 */
const looksOf = ({ name, iconEmoji, iconColor }: UserGroupLooks) => ({
  name,
  iconEmoji: iconEmoji ?? 'group',
  iconColor: iconColor ?? 0,
});
type Looks = ReturnType<typeof looksOf>;

/** The name and icon of a user group, saved as they are changed, and its deletion. */
@Component({
  selector: 'halvio-user-group-settings',
  imports: [ExplainedButtonComponent, FormField, GroupIconSelectorComponent, InputFieldDirective],
  template: `
    <section>
      <input
        type="text"
        label="Group Name"
        description="Change the name of this group across your organization."
        placeholder="Group Name"
        autocomplete="off"
        [customErrorMessages]="nameErrors"
        [formField]="fields.name"
      />
    </section>
    <section aria-labelledby="halvio-group-icon">
      <h3 class="input-label" id="halvio-group-icon">Group Icon</h3>
      <p class="input-description">Choose an icon and color to identify this group.</p>
      <halvio-user-group-icon-selector
        [iconColor]="saved.values().iconColor"
        [iconEmoji]="saved.values().iconEmoji"
        (iconColorChange)="fields.iconColor().value.set($event)"
        (iconEmojiChange)="fields.iconEmoji().value.set($event)"
      />
    </section>
    <section>
      <vyn-explained-button
        heading="Delete Group"
        text="Permanently delete this group. Members will not be removed from your organization."
        button="Delete"
        (chosen)="delete(group())"
      />
    </section>
  `,
  styles: `
    @use '../../orgs/admin/admin-page' as *;

    :host {
      display: grid;
      gap: 16px;
    }

    section {
      @include card;

      padding: 16px;
    }

    halvio-user-group-icon-selector {
      padding: 0;
      border: 0;
    }

    h3 {
      margin-top: 0;
    }
  `,
})
export class UserGroupSettingsComponent {
  readonly group = input.required<UserGroup>();

  private readonly groups = inject(UserGroupsFacade);
  private readonly groupId = computed(() => this.group().id);
  protected readonly nameErrors = GROUP_NAME_ERRORS;
  /**
   * Created in a field because `groupDeletion` calls `inject`, which needs the injection context
   * of construction.
   */
  protected readonly delete = groupDeletion();

  /**
   * Must be declared before `fields`, which takes its values as the form's model.
   */
  protected readonly saved: Autosave<Looks> = new Autosave<Looks>({
    blank: looksOf({ name: '' }),
    // A function, since the required input has no value yet during construction and the group may
    // be replaced later.
    stored: () => looksOf(this.group()),
    // Takes a partial set of changes. A change of colour to 3 alone is sent as `{ iconColor: 3 }`;
    // the name is added, trimmed, only if it is present, because calling `trim` on undefined would
    // throw.
    save: ({ name, ...icon }) =>
      this.groups.updateGroup(this.groupId(), { ...icon, ...(name !== undefined && { name: name.trim() }) }),
    pause: pauseForTyping,
    // Refers to `fields`, which is assigned only after this object is built, so it has to stay a
    // function. Only the name has rules, so no other field is ever reported.
    invalid: (): readonly (keyof Looks)[] => (this.fields.name().invalid() ? ['name'] : []),
    savesValidFields: true,
  });
  protected readonly fields = form(this.saved.values, (path) =>
    groupNameRules(path.name, () => this.groups.namesBeside(this.groupId())),
  );
}
