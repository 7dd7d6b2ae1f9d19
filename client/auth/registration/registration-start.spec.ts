import { HttpErrorResponse } from '@angular/common/http';
import { convertToParamMap } from '@angular/router';

import { toAuthError } from '@client/core/session/auth-errors';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';

import { startRegistration } from './registration-start';

const GO_ON = 'Please log in with your email address to go on with your registration.';

it.each([
  [400, 'This link has expired.', `This link has expired. ${GO_ON}`],
  [403, 'This invitation has been withdrawn.', 'This invitation has been withdrawn.'],
  [0, undefined, GO_ON],
])('leads to the login after a link that fails with %s only if that helps', async (status, reason, shown) => {
  const refusal = new HttpErrorResponse({ status, error: { error_message: reason } });
  const auth = { authenticate: () => Promise.reject(toAuthError(refusal)) } as Partial<StytchAuthService>;
  const query = convertToParamMap({ token: 'one', stytch_token_type: 'multi_tenant_magic_links' });
  await expect(startRegistration(auth as StytchAuthService, query)).rejects.toThrow(
    expect.objectContaining({ message: shown }),
  );
});
