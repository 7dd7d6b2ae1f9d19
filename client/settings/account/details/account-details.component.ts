import { Component, computed, inject } from '@angular/core';

import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';

import { AvatarEditorComponent } from './avatar-editor.component';
import { PasswordChangeComponent } from './password-change.component';
import { ProfileFormComponent } from './profile-form.component';

/** The page of the account settings with profile, picture and password. */
@Component({
  selector: 'halvio-account-details',
  imports: [AvatarEditorComponent, InputFieldDirective, PasswordChangeComponent, ProfileFormComponent],
  template: `
    @if (user(); as user) {
      <header>
        <h2>Personal details</h2>
        @if (hasMultipleOrgs()) {
          <p>These personal details apply to this organization and won’t update your profile elsewhere.</p>
        }
      </header>
      <halvio-avatar-editor [user]="user" />
      <halvio-profile-form />
      <hr />
      <div>
        <input
          type="text"
          label="Email"
          placeholder="email"
          description="To update your email, talk to your administrator"
          readonly
          [value]="user.email ?? ''"
        />
      </div>
      <hr />
      <halvio-password-change />
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 20px;
      max-width: 640px;
    }

    h2 {
      font: var(--type-label);
      font-size: 14px;
      font-weight: 600;
    }

    p {
      margin-top: 4px;
      color: var(--color-text-secondary);
    }

    hr {
      width: 100%;
    }
  `,
})
export class AccountDetailsComponent {
  protected readonly user = inject(UsersFacade).currentUser;
  private readonly orgs = inject(OrgsFacade).orgs;
  protected readonly hasMultipleOrgs = computed(() => this.orgs().length > 1);
}
