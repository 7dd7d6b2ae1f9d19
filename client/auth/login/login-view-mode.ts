import { TextOf } from '@common/protocol/text-enum';

/** The views of the sign-in page. */
export const LoginViewMode = {
  Loading: 'loading',
  EnterEmail: 'enterEmail',
  EnterEmailCode: 'enterEmailCode',
  SelectTrustedEmail: 'selectTrustedEmail',
  LoggingIn: 'loggingIn',
  ElectronLogin: 'electronLogin',
  SelectOrg: 'SelectOrg',
  NoOrgs: 'NoOrgs',
  OrgLogin: 'OrgLogin',
} as const;
export type LoginViewMode = TextOf<typeof LoginViewMode>;
