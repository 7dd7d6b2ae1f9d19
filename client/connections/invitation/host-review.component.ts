import { Component, computed, input } from '@angular/core';

import { ShownConnection } from '@client/orgs/org/connections/external-connection';
import { DirectMessage_Outline, Group_Outline, IconComponent, Upload, User_Fill } from '@client/ui-kit/icons';

import { termsOf } from './terms';

/** The terms that the invited org has left, for the host to confirm. */
@Component({
  selector: 'halvio-host-review',
  imports: [IconComponent],
  template: `
    <ul class="terms">
      @for (row of rows(); track row.label) {
        <li>
          <vyn-icon class="icon-callout icon-callout-neutral" [icon]="row.icon" />
          <div>
            <strong>{{ row.label }}</strong>
            <span>{{ row.text }}</span>
          </div>
        </li>
      }
    </ul>
    <div class="buttons"><ng-content /></div>
  `,
  styleUrl: './review.scss',
})
export class HostReviewComponent {
  readonly connection = input.required<ShownConnection>();

  protected readonly rows = computed(() => {
    const org = this.connection().externalOrg?.name ?? '';
    const terms = termsOf(this.connection());
    const not = (isOn: boolean) => (isOn ? '' : 'not ');
    return [
      {
        icon: Group_Outline,
        label: 'Members',
        text: terms.allowAllMembersToJoin
          ? `Anyone from ${org} can join`
          : `Only specific members from ${org} can join`,
      },
      {
        icon: DirectMessage_Outline,
        label: 'Direct messages',
        text: `Members are ${not(terms.allowDirectMessages)}allowed to send direct messages to individuals accross organizations`,
      },
      {
        icon: Upload,
        label: 'File uploads',
        text: `Members from ${org} are ${not(terms.allowFileUploads)}allowed to upload files`,
      },
      {
        icon: User_Fill,
        label: 'Nicknames',
        text: `Nicknames are ${not(terms.allowNicknames)}visible to members from ${org}`,
      },
    ];
  });
}
