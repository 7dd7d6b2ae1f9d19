import { Component, computed, inject, signal } from '@angular/core';
import { FormField, FormRoot, form } from '@angular/forms/signals';

import { PasswordCheck } from '@client/auth/new-password/password-check';
import { PasswordErrorsComponent } from '@client/auth/new-password/password-errors.component';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { PasswordStrengthResult } from '@client/core/sign-in/password-strength';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { KeepFocusDirective } from '@client/ui-kit/field/keep-focus.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';

interface PasswordEntry {
  readonly currentPassword: string;
  readonly newPassword: string;
  readonly retypeNewPassword: string;
}

const MISSING = 'Current password, New password, and Re-enter password are required';

/** Changes the person's password. They sign in again with the new one. */
@Component({
  selector: 'halvio-password-change',
  imports: [
    ButtonComponent,
    CollapseComponent,
    FormField,
    FormRoot,
    InputFieldDirective,
    LoaderComponent,
    PasswordErrorsComponent,
  ],
  template: `
    <p class="input-label">Password</p>
    @if (!isEditing()) {
      <button class="vyn-button vyn-secondary" (click)="isEditing.set(true)">Change Password</button>
    }
    <vyn-collapse [isCollapsed]="!isEditing()" [animationDuration]="0.2">
      <form [formRoot]="fields">
        <!-- Tells password managers which account the password belongs to. -->
        <input type="email" autocomplete="username" hidden readonly [value]="auth.currentUserEmail() ?? ''" />
        <div>
          <input
            type="password"
            label="Current password"
            placeholder="current password"
            autocomplete="current-password"
            [formField]="fields.currentPassword"
          />
        </div>
        <div class="pair">
          <div>
            <input
              type="password"
              label="New password"
              placeholder="new password"
              autocomplete="new-password"
              [formField]="fields.newPassword"
            />
          </div>
          <div>
            <input
              type="password"
              label="Re-enter password"
              placeholder="re-enter password"
              autocomplete="new-password"
              [formField]="fields.retypeNewPassword"
            />
          </div>
        </div>
        <halvio-password-errors [errors]="check.errors()" />
        <div class="buttons">
          <button
            class="vyn-button vyn-primary"
            type="submit"
            [attr.aria-busy]="isBusy() || null"
            [attr.aria-disabled]="!check.isValid() || null"
          >
            @if (isBusy()) {
              <vyn-loader class="small-loader" />
            }
            Update password
          </button>
          <button class="vyn-button vyn-tertiary" (click)="isEditing.set(false)">Cancel</button>
        </div>
      </form>
    </vyn-collapse>
  `,
  styles: `
    :host {
      display: block;
    }

    .input-label {
      margin-bottom: 8px;
    }

    form {
      display: grid;
      gap: 16px;
    }

    .pair {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(220px, 100%), 1fr));
      gap: 16px;
    }

    .buttons {
      display: flex;
      gap: 8px;
    }
  `,
  hostDirectives: [KeepFocusDirective],
})
export class PasswordChangeComponent {
  protected readonly auth = inject(AuthFacade);
  private readonly users = inject(UsersFacade);

  protected readonly isEditing = signal(false);
  private readonly entry = signal<PasswordEntry>({
    currentPassword: '',
    newPassword: '',
    retypeNewPassword: '',
  });
  protected readonly check = new PasswordCheck(this.entry, (entry) => this.judge(entry));
  protected readonly fields = form(this.entry, { submission: { action: () => this.save() } });
  protected readonly isBusy = computed(() => this.fields().submitting() || this.check.isLate());

  /** What is wrong with the new password shows while the other fields are still empty. */
  private async judge(entry: PasswordEntry): Promise<PasswordStrengthResult> {
    const { currentPassword, newPassword, retypeNewPassword } = entry;
    const isComplete = Boolean(currentPassword && newPassword && retypeNewPassword);
    const areEqual = newPassword === retypeNewPassword;
    const strength = newPassword
      ? await this.auth.checkPasswordStrength(newPassword, areEqual)
      : { validPassword: false, passwordErrors: [] };
    return {
      validPassword: strength.validPassword && areEqual && isComplete,
      passwordErrors: [
        ...(isComplete ? [] : [{ label: MISSING }]),
        ...(areEqual ? [] : [{ label: 'Passwords do not match' }]),
        ...strength.passwordErrors,
      ],
    };
  }

  private async save(): Promise<void> {
    if (!(await this.check.approves())) {
      return;
    }
    const { currentPassword, newPassword } = this.entry();
    // The service has ended all sessions already.
    const signOut = () => this.auth.logout(true);
    // A toast tells of a failure, and everything that was typed stays.
    await this.users
      .updatePassword(this.auth.currentUserId() ?? '', currentPassword, newPassword, signOut)
      .catch(() => undefined);
  }
}
