import { MfaConfig, MfaMethod } from '@common/protocol/auth-records';

import { MfaViewMode } from './mfa-view-mode';

export type FactorView = 'FIDO2' | 'SMS' | 'TOTP';

const VIEW_OF: Readonly<Record<MfaMethod, FactorView>> = { Passkey: 'FIDO2', SmsOtp: 'SMS', Totp: 'TOTP' };
const METHODS: readonly MfaMethod[] = [MfaMethod.FIDO2, MfaMethod.SMS, MfaMethod.TOTP];

/** The second factors that a person can choose from, and what the page begins with. */
export interface FactorChoice {
  /** The factors that the org allows. */
  readonly enabled: readonly FactorView[];
  /** The factors that the person has set up, even if the org doesn't allow them any more. */
  readonly configured: readonly FactorView[];
  /** Whether the person sets a factor up, because they have none that can be used. */
  readonly isEnrolling: boolean;
  readonly firstView: MfaViewMode;
}

export function factorChoice(config: MfaConfig): FactorChoice {
  const { mfa_phone_number, totp_registration_id, fido2_credentials } = config.member_mfa_options ?? {};
  const isSetUp: Readonly<Record<MfaMethod, boolean>> = {
    Passkey: Boolean(fido2_credentials?.length),
    SmsOtp: Boolean(mfa_phone_number),
    Totp: Boolean(totp_registration_id),
  };
  const viewsOf = (methods: readonly MfaMethod[]) => methods.map((method) => VIEW_OF[method]);
  const enabled = METHODS.filter((method) => config.mfa_methods?.includes(method));
  const usable = enabled.filter((method) => isSetUp[method]);
  const preferred = usable.find((method) => method === config.member_default_mfa_option);
  const first = preferred ?? (usable.length === 1 ? usable[0] : undefined);
  return {
    enabled: viewsOf(enabled),
    configured: viewsOf(METHODS.filter((method) => isSetUp[method])),
    isEnrolling: !usable.length,
    firstView: first ? VIEW_OF[first] : usable.length ? MfaViewMode.SelectMFAMethod : MfaViewMode.RegisterMFA,
  };
}
