import type { Fido2Credential, MfaMethod, UserSecurity } from '@common/protocol/auth-records';

import { Call, Endpoints } from '../../core/endpoints';
import { isOneOf, requiredField } from '../../core/fields';
import { found } from '../../core/http-error';
import { self } from '../../people/user-routes';
import { Session, liveSession } from '../sessions/sessions';
import { defaultMethod, factorsOf, removeFactors, requireGiven } from './factors';

const sessionOf = ({ context, caller }: Call<never>): Session =>
  found(liveSession(context.db, caller.sessionId));

const keysOf = (call: Call<never>): Fido2Credential[] =>
  factorsOf(call.context.db, sessionOf(call).memberId, 'Passkey').map(({ id, name }) => ({
    id,
    nickName: name ?? '',
  }));

function remove(call: Call<never>, method: MfaMethod, id?: string): void {
  const session = sessionOf(call);
  requireGiven(call.context, session);
  removeFactors(call.context.db, session, method, id);
}

/** What people see and change of their own second factors. */
export function factorSettings(inOrg: Endpoints, everywhere: Endpoints): void {
  inOrg.get('/users/:userId/security', (call): UserSecurity => {
    self(call);
    const { db } = call.context;
    const { memberId } = sessionOf(call);
    return {
      mfaPhoneNumber: factorsOf(db, memberId, 'SmsOtp')[0]?.content ?? null,
      totpRegistrationId: factorsOf(db, memberId, 'Totp')[0]?.id ?? null,
      fido2Credentials: keysOf(call),
      defaultMfaMethod: defaultMethod(db, memberId) ?? null,
    };
  });
  inOrg.patch('/users/:userId/security', (call) => {
    self(call);
    const method = requiredField(call.body, 'defaultMfaMethod', isOneOf('SmsOtp', 'Passkey', 'Totp'));
    call.context.db.run(
      'UPDATE users SET default_mfa_method = ? WHERE id = ?',
      method,
      sessionOf(call).memberId,
    );
  });

  everywhere.get('/fido2/credentials', keysOf);
  everywhere.delete('/fido2/credentials/:id', (call) => remove(call, 'Passkey', call.params.id));
  // The ids in these paths are those of the session, which decides whose factor it is.
  everywhere.delete('/stytch/organizations/:organizationId/members/mfa_phone_numbers/:memberId', (call) =>
    remove(call, 'SmsOtp'),
  );
  everywhere.delete('/stytch/organizations/:organizationId/members/:memberId/totp', (call) =>
    remove(call, 'Totp'),
  );
}
