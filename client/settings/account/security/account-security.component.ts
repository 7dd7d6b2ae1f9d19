import { Component, computed, effect, inject, linkedSignal, signal, untracked } from '@angular/core';
import { FormField, form } from '@angular/forms/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { IconComponent, Security_Fill } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { MfaMethod } from '@common/protocol/auth-records';

import { KeyFactorsComponent } from './key-factors.component';
import { OwnFactors } from './own-factors';
import { PhoneFactorComponent } from './phone-factor.component';
import { TotpFactorComponent } from './totp-factor.component';

const NAMES: Readonly<Record<MfaMethod, string>> = {
  SmsOtp: 'Phone number',
  Passkey: 'Security key',
  Totp: 'Authenticator app',
};

/** The page of the account settings with the second factors that the person's home org allows. */
@Component({
  selector: 'halvio-account-security',
  imports: [
    FormField,
    IconComponent,
    KeyFactorsComponent,
    LoadStateComponent,
    PhoneFactorComponent,
    SelectComponent,
    TotpFactorComponent,
  ],
  providers: [OwnFactors],
  templateUrl: './account-security.component.html',
  styleUrl: './account-security.component.scss',
})
export class AccountSecurityComponent extends BasePageComponent {
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  protected readonly factors = inject(OwnFactors);

  protected readonly icons = { Security_Fill };
  protected readonly methods = MfaMethod;
  protected readonly hasFailed = signal(false);
  protected readonly options = computed(() =>
    (this.factors.allowed() ?? []).map((value) => ({ value, label: NAMES[value] ?? value })),
  );

  private readonly stored = computed(() => this.factors.record()?.defaultMfaMethod ?? null);
  private readonly choice = linkedSignal(() => ({ preferredMfaType: this.stored() }));
  protected readonly preferred = form(this.choice);

  constructor() {
    super();
    effect(() => {
      const { preferredMfaType } = this.choice();
      untracked(() => this.savePreferred(preferredMfaType));
    });
  }

  protected override initializePageData(): void {
    void this.load();
  }

  protected async load(): Promise<void> {
    this.hasFailed.set(false);
    const policy = this.orgs.getSecurityPolicy(this.auth.primaryOrgId());
    // Toasts tell what has failed.
    await Promise.all([policy, this.auth.loadUserSecurity()]).catch(() => this.hasFailed.set(true));
  }

  /** Saves the preferred method. If the service refuses it, the choice goes back. */
  private savePreferred(method: MfaMethod | null): void {
    if (method && method !== this.stored()) {
      this.auth
        .updateDefaultMfaMethod(method)
        .catch(() => this.choice.set({ preferredMfaType: this.stored() }));
    }
  }
}
