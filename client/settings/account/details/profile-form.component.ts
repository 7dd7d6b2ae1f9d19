import { Component, computed, inject, linkedSignal } from '@angular/core';
import { FormField, FormRoot, form, readonly } from '@angular/forms/signals';

import { checkField } from '@client/auth/registration/profile-form';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { differences, followed } from '@client/core/forms/field-changes';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { displacedForm } from '@client/ui-kit/dialog/displaced-form';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { ProfileFieldEditPolicy } from '@common/protocol/people-records';

import { Locks, PROFILE_FIELDS, Profile, messagesFor, profileOf } from './profile-fields';

/**
 * The person's own names, title and location. Fields that they haven't touched follow the record, and only the others
 * are sent, since admins and other windows may change it too.
 */
@Component({
  selector: 'halvio-profile-form',
  imports: [ButtonComponent, FormField, FormRoot, InputFieldDirective, LoaderComponent],
  template: `
    <form [formRoot]="profile">
      @for (field of fields(); track field.id) {
        <div [class.wide]="field.key === 'location'">
          <input
            type="text"
            [autocomplete]="field.autocomplete"
            [customErrorMessages]="messagesFor(field)"
            [description]="field.text"
            [formField]="profile[field.key]"
            [label]="field.label"
            [placeholder]="field.placeholder"
          />
        </div>
      }
      <button
        class="vyn-button vyn-primary"
        type="submit"
        [attr.aria-disabled]="!hasChanges() || profile().invalid() || null"
        [attr.aria-busy]="profile().submitting() || null"
      >
        @if (profile().submitting()) {
          <vyn-loader class="small-loader" />
        }
        Update details
      </button>
    </form>
  `,
  styles: `
    form {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(220px, 100%), 1fr));
      gap: 16px;
      align-items: end;
    }

    .wide {
      grid-column: 1 / -1;
    }

    button {
      justify-self: start;
    }
  `,
})
export class ProfileFormComponent {
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly users = inject(UsersFacade);
  private readonly user = this.users.currentUser;
  private readonly typed: Partial<Profile> | undefined = displacedForm<Partial<Profile>>('profile', () =>
    this.changes(),
  );
  protected readonly messagesFor = messagesFor;

  private readonly locks = computed((): Locks => {
    const isOpen =
      this.orgs.currentOrg()?.profileFieldEditPolicy !== ProfileFieldEditPolicy.OrgOwnersAdminsOnly ||
      this.auth.currentUserIsOwnerOrAdmin() ||
      this.user()?.isConnectedUser;
    return { profile: !isOpen, nickname: !this.canUseNicknames() };
  });
  /**
   * The fields with their labels. Another lock changes a field's label, which is written only once, so the field is
   * drawn anew.
   */
  protected readonly fields = computed(() =>
    PROFILE_FIELDS.map((field) => {
      const isLocked = 'lock' in field && this.locks()[field.lock];
      const text = 'lock' in field ? (isLocked ? field.lockedDescription : field.description) : undefined;
      return { ...field, text, id: `${field.key} ${isLocked}` };
    }),
  );

  private readonly stored = computed(() => profileOf(this.user()));
  private readonly values = linkedSignal<Profile, Profile>({
    source: this.stored,
    computation: (now, previous) =>
      previous ? followed(previous.value, previous.source, now) : { ...now, ...this.typed },
  });
  private readonly changes = computed(() => differences(this.values(), this.stored()));
  protected readonly hasChanges = computed(() => Object.keys(this.changes()).length > 0);
  protected readonly profile = form(
    this.values,
    (path) => {
      PROFILE_FIELDS.forEach((field) => {
        checkField(path[field.key], field);
        readonly(path[field.key], () => 'lock' in field && this.locks()[field.lock]);
      });
    },
    { submission: { action: () => this.save() } },
  );

  private canUseNicknames(): boolean {
    const [here, home] = [this.auth.currentOrgId(), this.auth.primaryOrgId()];
    const connection = this.orgs
      .activeExternalConnections()
      .find(
        ({ orgId, externalOrgId }) =>
          (orgId === here && externalOrgId === home) || (orgId === home && externalOrgId === here),
      );
    return !this.user()?.isConnectedUser || (connection?.allowNicknames ?? true);
  }

  private async save(): Promise<void> {
    const changes = this.changes();
    if (!this.hasChanges()) {
      return;
    }
    try {
      await this.users.updateUser(this.user()?.id ?? '', trimmed(changes));
    } catch {
      // The record has gone back, and the fields with it. What has been typed since then is newer, and stays.
      this.values.update((values) => ({ ...values, ...changes, ...differences(values, this.stored()) }));
    }
  }
}

const trimmed = (changes: Partial<Profile>): Partial<Profile> =>
  Object.fromEntries(Object.entries(changes).map(([name, value]) => [name, value.trim()]));
