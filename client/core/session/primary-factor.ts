import { MemberSession } from '@common/protocol/auth-records';

/**
 * Factors that only prove access to a mailbox. With them people find their orgs, but don't get into the app.
 */
const MAILBOX_FACTORS = ['email_otp', 'magic_link'];

export function isPrimaryAuthAllowed(session: MemberSession | undefined): boolean {
  const primary = session?.authentication_factors.find(({ sequence_order }) => sequence_order === 'PRIMARY');
  return primary !== undefined && !MAILBOX_FACTORS.includes(primary.type);
}
