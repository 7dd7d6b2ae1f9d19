import { Component, computed, inject, input } from '@angular/core';
import { FormsModule } from '@angular/forms';

import { Autosave } from '@client/core/forms/autosave';
import { EmojiUploadGroup } from '@client/core/records/people-records';
import { EmojiUploadSettings } from '@client/orgs/custom-emoji/emoji-keepers';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { PermissionPrincipalsPickerComponent } from '@client/orgs/principals/permission-principals-picker.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { Choice, ChoiceListComponent } from '@client/ui-kit/choice-list/choice-list.component';

const CHOICES: readonly Choice<EmojiUploadGroup>[] = [
  { label: 'Org Owners and Admins only', value: EmojiUploadGroup.OrgOwnersAdminsOnly },
  { label: 'Everyone', value: EmojiUploadGroup.Everyone },
  {
    label: 'Org Owners, Admins, and specific users',
    value: EmojiUploadGroup.OrgOwnersAdminsAndSpecificUsers,
  },
];

const BLANK: EmojiUploadSettings = {
  groupsThatCanUploadEmojis: EmojiUploadGroup.OrgOwnersAdminsOnly,
  userIdsThatCanUploadEmojis: [],
  userGroupIdsThatCanUploadEmojis: [],
};

/** Sets who may give emoji to the org. */
@Component({
  selector: 'halvio-emoji-settings-tab',
  imports: [ChoiceListComponent, FormsModule, PermissionPrincipalsPickerComponent],
  template: `
    @if (settings()) {
      <h3>Who can upload custom emojis</h3>
      <p>Control which members can upload custom emojis to your organization.</p>
      <vyn-choice-list
        label="Upload permissions"
        [choices]="choices"
        [disabled]="!canEdit()"
        [ngModel]="[form.values().groupsThatCanUploadEmojis]"
        (ngModelChange)="change({ groupsThatCanUploadEmojis: $event[0] })"
      />
      @if (isSpecific()) {
        <halvio-permission-principals-picker
          [users]="users()"
          [canEdit]="canEdit()"
          [selectedUserIds]="form.values().userIdsThatCanUploadEmojis"
          [selectedUserGroupIds]="form.values().userGroupIdsThatCanUploadEmojis"
          (selectedUserIdsChange)="change({ userIdsThatCanUploadEmojis: $event })"
          (selectedUserGroupIdsChange)="change({ userGroupIdsThatCanUploadEmojis: $event })"
        />
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 8px;
      padding: 8px;
    }

    h3,
    p {
      margin: 0;
    }

    p {
      margin-bottom: 8px;
      color: var(--color-text-secondary);
    }

    // Aligned with the text of the choice above it.
    halvio-permission-principals-picker {
      margin-left: 24px;
    }
  `,
})
export class EmojiSettingsTabComponent {
  readonly canEdit = input(false);

  private readonly orgs = inject(OrgsFacade);
  protected readonly settings = this.orgs.emojiUploadSettings;
  protected readonly users = inject(UsersFacade).internalUsers;
  protected readonly choices = CHOICES;

  protected readonly form = new Autosave<EmojiUploadSettings>({
    blank: BLANK,
    stored: this.settings,
    save: (changes) => {
      const settings = { ...(this.settings() ?? BLANK), ...changes };
      return this.orgs.updateEmojiUploadSettings(
        settings.groupsThatCanUploadEmojis,
        settings.userIdsThatCanUploadEmojis,
        settings.userGroupIdsThatCanUploadEmojis,
      );
    },
    // People and groups that are chosen together are saved together.
    pause: () => 0,
  });
  protected readonly isSpecific = computed(
    () => this.form.values().groupsThatCanUploadEmojis === EmojiUploadGroup.OrgOwnersAdminsAndSpecificUsers,
  );

  protected change(changes: Partial<EmojiUploadSettings>): void {
    this.form.values.update((values) => ({ ...values, ...changes }));
  }
}
