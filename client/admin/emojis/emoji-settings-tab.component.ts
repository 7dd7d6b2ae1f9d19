import { Component, computed, inject, input } from '@angular/core';

import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { Choice } from '@client/ui-kit/choice-list/choice-list.component';
import { EmojiUploadGroup } from '@common/protocol/people-records';

import { OrgSettingsFacade } from '../general/org-settings.facade';
import { PrincipalChoice, PrincipalSettingComponent } from '../general/principal-setting.component';

const CHOICES: readonly Choice<EmojiUploadGroup>[] = [
  { label: 'Org Owners and Admins only', value: EmojiUploadGroup.OrgOwnersAdminsOnly },
  { label: 'Everyone', value: EmojiUploadGroup.Everyone },
  {
    label: 'Org Owners, Admins, and specific users',
    value: EmojiUploadGroup.OrgOwnersAdminsAndSpecificUsers,
  },
];

/** Sets who may give emoji to the org. */
@Component({
  selector: 'halvio-emoji-settings-tab',
  imports: [PrincipalSettingComponent],
  template: `
    @if (stored(); as stored) {
      <h3>Who can upload custom emojis</h3>
      <p>Control which members can upload custom emojis to your organization.</p>
      <halvio-principal-setting
        label="Upload permissions"
        pickerLabel="Select people or groups who can upload custom emojis"
        [specific]="specific"
        [multiSelect]="false"
        [canEdit]="canEdit()"
        [choices]="choices"
        [stored]="stored"
        [save]="save"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 8px;
      padding: 8px;
    }

    p {
      margin-bottom: 8px;
      color: var(--color-text-secondary);
    }
  `,
})
export class EmojiSettingsTabComponent {
  readonly canEdit = input(false);

  private readonly orgs = inject(OrgsFacade);
  private readonly settings = inject(OrgSettingsFacade);
  protected readonly choices = CHOICES;
  protected readonly specific = EmojiUploadGroup.OrgOwnersAdminsAndSpecificUsers;

  protected readonly stored = computed((): PrincipalChoice<EmojiUploadGroup> | undefined => {
    const stored = this.orgs.emojiUploadSettings();
    return (
      stored && {
        groups: [stored.groupsThatCanUploadEmojis],
        userIds: stored.userIdsThatCanUploadEmojis,
        userGroupIds: stored.userGroupIdsThatCanUploadEmojis,
      }
    );
  });
  protected readonly save = ({
    groups: [group = EmojiUploadGroup.OrgOwnersAdminsOnly],
    userIds,
    userGroupIds,
  }: PrincipalChoice<EmojiUploadGroup>) =>
    this.settings.updateEmojiUploadSettings(group, userIds, userGroupIds);
}
