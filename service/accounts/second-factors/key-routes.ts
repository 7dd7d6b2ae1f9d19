import {
  WebAuthnCredential,
  generateAuthenticationOptions,
  generateRegistrationOptions,
  verifyAuthenticationResponse,
  verifyRegistrationResponse,
} from '@simplewebauthn/server';
import { FastifyInstance } from 'fastify';

import { noted } from '../../audit/sign-in-log';
import { ServiceContext } from '../../core/context';
import { isLongText, isName, isObject, isText, readFields, required, requiredField } from '../../core/fields';
import { badRequest } from '../../core/http-error';
import { ShortLived } from '../../core/short-lived';
import { userById } from '../../people/users';
import { authState } from '../auth-records';
import { requireSession } from '../caller';
import { SignInGuard } from '../sign-in/sign-in-guard';
import { Factor, addFactor, factorsOf, noteGiven, requireAllowed, requireMaySetUp } from './factors';

/** Browsers take keys for this name, but not for an address such as 127.0.0.1. */
const SITE = 'localhost';

interface StoredKey {
  readonly publicKey: string;
  readonly counter: number;
}

function credentialOf({ id, content }: Factor): WebAuthnCredential {
  const { publicKey, counter } = JSON.parse(content) as StoredKey;
  return { id, publicKey: Uint8Array.from(Buffer.from(publicKey, 'base64url')), counter };
}

const storedKey = (publicKey: Uint8Array, counter: number) =>
  JSON.stringify({ publicKey: Buffer.from(publicKey).toString('base64url'), counter } satisfies StoredKey);

/** Reads what a browser says about a key. Our name for the client data is spelled differently from its own. */
function answerIn(body: unknown, ...names: readonly string[]) {
  const id = requiredField(body, 'id', isText);
  const response = requiredField(body, 'response', isObject);
  const texts = readFields(response, Object.fromEntries(names.map((name) => [name, isLongText])));
  names.forEach((name) => required(texts[name], name));
  return {
    id,
    rawId: id,
    type: 'public-key' as const,
    clientExtensionResults: {},
    response: { ...texts, clientDataJSON: requiredField(response, 'clientDataJson', isText) },
  };
}

/** Security keys and passkeys as second factors. */
export function keyRoutes(app: FastifyInstance, context: ServiceContext, guard: SignInGuard): void {
  const { db } = context;
  const newKeys = new ShortLived<{ readonly challenge: string; readonly name: string }>(10);
  const challenges = new ShortLived<string>(10);
  const expected = () => ({
    expectedOrigin: [context.url, process.env['CLIENT_ORIGIN'] ?? context.url],
    expectedRPID: SITE,
    requireUserVerification: false,
  });

  app.post('/adminapi/v1/fido2/register', async (request) => {
    const session = await requireSession(db, request);
    const name = requiredField(request.body, 'nickName', isName).trim();
    requireMaySetUp(context, session, 'Passkey');
    const user = userById(context, session.memberId);
    const options = await generateRegistrationOptions({
      rpName: 'Halvio',
      rpID: SITE,
      userName: user?.email ?? '',
      userDisplayName: user?.fullName,
      userID: Uint8Array.from(Buffer.from(session.memberId)),
      excludeCredentials: factorsOf(db, session.memberId, 'Passkey').map(({ id }) => ({ id })),
      authenticatorSelection: { residentKey: 'discouraged', userVerification: 'discouraged' },
    });
    newKeys.set(session.id, { challenge: options.challenge, name });
    return options;
  });

  app.post('/adminapi/v1/fido2/completeRegistration', async (request) => {
    const session = await requireSession(db, request);
    const { challenge, name } = required(newKeys.get(session.id), 'challenge');
    newKeys.delete(session.id);
    const response = answerIn(request.body, 'attestationObject') as unknown as Parameters<
      typeof verifyRegistrationResponse
    >[0]['response'];
    const { registrationInfo } = await verifyRegistrationResponse({
      response,
      expectedChallenge: challenge,
      ...expected(),
    }).catch(() => ({ registrationInfo: undefined }));
    if (!registrationInfo) {
      throw badRequest('The security key could not be verified.');
    }
    const { id, publicKey, counter } = registrationInfo.credential;
    db.transaction(() => {
      // Asked once more: somebody else may have set up a factor meanwhile.
      requireMaySetUp(context, session, 'Passkey');
      addFactor(db, session, {
        id,
        method: 'Passkey',
        content: storedKey(publicKey, counter),
        name,
      });
      noteGiven(context, session, 'Passkey');
    });
    return authState(context, session);
  });

  app.get('/adminapi/v1/fido2/assertionOptions', async (request) => {
    const session = await requireSession(db, request);
    requireAllowed(context, session, 'Passkey');
    const options = await generateAuthenticationOptions({
      rpID: SITE,
      allowCredentials: factorsOf(db, session.memberId, 'Passkey').map(({ id }) => ({ id })),
      userVerification: 'discouraged',
    });
    challenges.set(session.id, options.challenge);
    return options;
  });

  app.post('/adminapi/v1/fido2/assert', async (request) => {
    const session = await requireSession(db, request);
    requireAllowed(context, session, 'Passkey');
    const expectedChallenge = required(challenges.get(session.id), 'challenge');
    challenges.delete(session.id);
    const answer = answerIn(request.body, 'authenticatorData', 'signature');
    const key = factorsOf(db, session.memberId, 'Passkey').find(({ id }) => id === answer.id);
    const response = answer as unknown as Parameters<typeof verifyAuthenticationResponse>[0]['response'];
    await guard.attempt(
      request,
      {
        email: userById(context, session.memberId)?.email ?? '',
        account: session.memberId,
        refusal: 'The security key could not be verified.',
      },
      noted(context, request, session.memberId, 'Passkey', async () => {
        const credential = key && credentialOf(key);
        const result =
          credential &&
          (await verifyAuthenticationResponse({
            response,
            expectedChallenge,
            credential,
            ...expected(),
          }).catch(() => undefined));
        if (credential && result?.verified) {
          const content = storedKey(credential.publicKey, result.authenticationInfo.newCounter);
          db.run('UPDATE second_factors SET content = ? WHERE id = ?', content, credential.id);
        }
        return result?.verified ?? false;
      }),
    );
    noteGiven(context, session, 'Passkey');
    return { authenticatedSession: await authState(context, session) };
  });
}
