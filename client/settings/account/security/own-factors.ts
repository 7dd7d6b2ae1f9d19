import { Injectable, computed, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { MfaMethod } from '@common/protocol/auth-records';

import { ConfirmSmsComponent } from './confirm-sms.component';
import { ConfirmTotpComponent } from './confirm-totp.component';

/** The second factors of the signed-in person, and which of them their home org allows. */
@Injectable()
export class OwnFactors {
  private readonly auth = inject(AuthFacade);
  private readonly dialogs = inject(LoadedDialogs);
  private readonly policies = inject(OrgsFacade).securityPolicies;

  readonly record = this.auth.userSecurity;
  private readonly policy = computed(() => this.policies().get(this.auth.primaryOrgId()));
  /** The allowed factors, in the order of the policy. Undefined until that is known. */
  readonly allowed = computed(() => this.policy()?.mfaMethods);

  readonly allows = (method: MfaMethod): boolean => this.allowed()?.includes(method) ?? false;

  /**
   * Lets the person prove a second factor that they have before they change one, and tells whether they did. A session
   * that began before there was any hasn't done that yet, and the service would refuse the change.
   */
  async prove(): Promise<boolean> {
    const given = this.auth.session()?.authentication_factors ?? [];
    if (given.some(({ sequence_order }) => sequence_order === 'SECONDARY')) {
      return true;
    }
    // Reads the factors again, since another window may have added one. A toast tells of a failure.
    const isRead = await this.auth.loadUserSecurity().then(
      () => true,
      () => false,
    );
    if (!isRead) {
      return false;
    }
    const { mfaPhoneNumber, totpRegistrationId, fido2Credentials } = this.record() ?? {};
    if (totpRegistrationId && this.allows(MfaMethod.TOTP)) {
      return this.ask(ConfirmTotpComponent);
    }
    if (mfaPhoneNumber && this.allows(MfaMethod.SMS)) {
      return this.ask(ConfirmSmsComponent);
    }
    if (fido2Credentials?.length && this.allows(MfaMethod.FIDO2)) {
      return this.auth.authenticateFido2().then(
        () => true,
        () => false,
      );
    }
    return true;
  }

  private async ask(dialog: typeof ConfirmSmsComponent | typeof ConfirmTotpComponent): Promise<boolean> {
    return (await this.dialogs.ask<boolean>(async () => dialog)) ?? false;
  }
}
