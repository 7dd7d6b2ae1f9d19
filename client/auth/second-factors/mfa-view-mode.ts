import { TextOf } from '@common/protocol/text-enum';

/** The views of the page for second factors. */
export const MfaViewMode = {
  Loading: 'Loading',
  RegisterMFA: 'RegisterMFA',
  SelectMFAMethod: 'SelectMfaMethod',
  RegisterSMSNumber: 'RegisterSMSNumber',
  SMS: 'SMS',
  RegisterFIDO2: 'RegisterFIDO2',
  FIDO2: 'FIDO2',
  RegisterTOTP: 'RegisterTOTP',
  TOTP: 'TOTP',
  MFARegistrationComplete: 'MFARegistrationComplete',
} as const;
export type MfaViewMode = TextOf<typeof MfaViewMode>;
