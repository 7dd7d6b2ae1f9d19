import { Component, computed, inject, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { FormField, form, maxLength, validate } from '@angular/forms/signals';

import { pauseForTyping } from '@client/chat/channel-details/place-name';
import { Features } from '@client/core/features/features';
import { Autosave } from '@client/core/forms/autosave';
import '@client/orgs/admin/admin-pages';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { SampleMessageComponent } from '@client/orgs/sample-message/sample-message.component';
import { Choice, ChoiceListComponent } from '@client/ui-kit/choice-list/choice-list.component';
import { LoadedComponentComponent } from '@client/ui-kit/commands/loaded-component.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { IconComponent, Settings_Filled } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { LONGEST_NAME } from '@common/people/field-length-limits';
import { Org, ProfileExtraField, ProfileFieldEditPolicy } from '@common/protocol/people-records';

import { OrgLogoUploadComponent } from './org-logo-upload.component';
import { orgRights } from './org-rights';
import { OrgDetails, OrgSettingsFacade } from './org-settings.facade';
import { PrincipalSettingComponent } from './principal-setting.component';

const TITLES: readonly Choice<ProfileExtraField>[] = [
  { value: 'None', label: 'None' },
  { value: 'JobTitle', label: 'Job Titles' },
  { value: 'Location', label: 'Location' },
];
const EXAMPLES: Partial<Record<ProfileExtraField, string>> = {
  JobTitle: 'M.D. F.A.C.S.',
  Location: 'New York, NY',
};
const EDITORS: readonly Choice<ProfileFieldEditPolicy>[] = [
  { value: 'User', label: 'Users only' },
  { value: 'UserAndOrgOwnersAdmins', label: 'Users and Org Owners' },
  { value: 'OrgOwnersAdminsOnly', label: 'Org Owners only' },
];

const detailsOf = ({
  name,
  titlesInChatDisplay = 'None',
  profileFieldEditPolicy = 'User',
}: Pick<Org, keyof OrgDetails>): OrgDetails => ({ name, titlesInChatDisplay, profileFieldEditPolicy });

/** The page with the org's name, how its people show, and who may do what in it. */
@Component({
  selector: 'halvio-org-details',
  imports: [
    ChoiceListComponent,
    FormField,
    FormsModule,
    IconComponent,
    InputFieldDirective,
    LoadStateComponent,
    LoadedComponentComponent,
    OrgLogoUploadComponent,
    PrincipalSettingComponent,
    SampleMessageComponent,
  ],
  templateUrl: './org-details.component.html',
  styleUrl: '../settings-page.scss',
})
export class OrgDetailsComponent {
  /** Pixels up to the window's edge, where the scroll bar stands. */
  readonly rightSideBuffer = input.required<number>();

  protected readonly orgs = inject(OrgsFacade);
  private readonly settings = inject(OrgSettingsFacade);
  protected readonly sections = inject(Features).at('orgDetails');
  protected readonly rights = orgRights();
  protected readonly icons = { Settings_Filled };

  protected readonly titles = TITLES;
  protected readonly editors = EDITORS;

  protected readonly org = this.orgs.currentOrg;
  private readonly saved: Autosave<OrgDetails> = new Autosave<OrgDetails>({
    blank: detailsOf({ name: '' }),
    stored: () => {
      const org = this.org();
      return org && detailsOf(org);
    },
    save: (changes) => this.settings.updateOrg(changes),
    pause: pauseForTyping,
    invalid: (): readonly 'name'[] => (this.fields.name().invalid() ? ['name'] : []),
  });
  protected readonly fields = form(this.saved.values, (path) => {
    maxLength(path.name, LONGEST_NAME);
    validate(path.name, ({ value }) => (value().trim() ? undefined : { kind: 'required' }));
  });
  protected readonly exampleBadge = computed(() => EXAMPLES[this.saved.values().titlesInChatDisplay]);

  protected chooseTitles([titlesInChatDisplay = 'None']: readonly ProfileExtraField[]): void {
    this.fields.titlesInChatDisplay().value.set(titlesInChatDisplay);
  }

  protected chooseEditors([profileFieldEditPolicy = 'User']: readonly ProfileFieldEditPolicy[]): void {
    this.fields.profileFieldEditPolicy().value.set(profileFieldEditPolicy);
  }
}
