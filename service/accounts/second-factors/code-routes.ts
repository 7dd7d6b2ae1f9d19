import { FastifyInstance } from 'fastify';
import { Secret, TOTP } from 'otpauth';
import { randomInt } from 'node:crypto';
import { toDataURL } from 'qrcode';

import type { AuthStatusResponse, TotpRegistration } from '@common/protocol/auth-records';
import { latinDigits } from '@common/text/latin-digits';

import { noted } from '../../audit/sign-in-log';
import { ServiceContext } from '../../core/context';
import { isText, requiredField } from '../../core/fields';
import { badRequest } from '../../core/http-error';
import { ShortLived } from '../../core/short-lived';
import { userById } from '../../people/users';
import { authState } from '../auth-records';
import { requireSession } from '../caller';
import { Session } from '../sessions/sessions';
import { SignInGuard } from '../sign-in/sign-in-guard';
import { addFactor, factorsOf, noteGiven, requireAllowed, requireMaySetUp } from './factors';

const WRONG_CODE = 'This code is wrong or too old.';
const MINUTES = 10;

const isPhoneNumber = (value: unknown): value is string => isText(value) && /^\+[1-9]\d{6,14}$/.test(value);
const codeIn = (body: unknown) => latinDigits(requiredField(body, 'code', isText)).replace(/\s/g, '');

/** Second factors that are typed: codes by text message and from an authenticator app. */
export function codeRoutes(app: FastifyInstance, context: ServiceContext, guard: SignInGuard): void {
  textMessageRoutes(app, context, guard);
  authenticatorRoutes(app, context, guard);
}

const emailOf = (context: ServiceContext, { memberId }: Session) => userById(context, memberId)?.email ?? '';

function textMessageRoutes(app: FastifyInstance, context: ServiceContext, guard: SignInGuard): void {
  const { db, outbox } = context;
  const sent = new ShortLived<{ readonly phoneNumber: string; readonly code: string }>(MINUTES);

  const phoneOf = ({ memberId }: Session) => factorsOf(db, memberId, 'SmsOtp')[0]?.content;
  const requireMayUse = (session: Session, phoneNumber: string) => {
    const isOwn = phoneOf(session) === phoneNumber;
    (isOwn ? requireAllowed : requireMaySetUp)(context, session, 'SmsOtp');
  };

  app.post('/adminapi/v1/stytch/otps/sms/send', async (request): Promise<AuthStatusResponse> => {
    const session = await requireSession(db, request);
    const phoneNumber = requiredField(request.body, 'mfa_phone_number', isPhoneNumber);
    requireMayUse(session, phoneNumber);
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    const message = {
      to: phoneNumber,
      subject: 'Text message',
      text: `Your Halvio verification code. It works once, for ${MINUTES} minutes.`,
      code,
    };
    if (phoneOf(session) === phoneNumber) {
      outbox.send(message);
    } else {
      outbox.sendToAnybody(message);
    }
    sent.set(session.id, { phoneNumber, code });
    return { status_code: 200 };
  });

  app.post('/adminapi/v1/stytch/otps/sms/authenticate', async (request) => {
    const session = await requireSession(db, request);
    const code = codeIn(request.body);
    const message = sent.get(session.id);
    if (message) {
      requireMayUse(session, message.phoneNumber);
    }
    const check = () => {
      const isRight = message !== undefined && message.code === code && sent.get(session.id) === message;
      if (isRight) {
        sent.delete(session.id);
      }
      return isRight;
    };
    await guard.attempt(
      request,
      { email: emailOf(context, session), account: session.memberId, refusal: WRONG_CODE },
      noted(context, request, session.memberId, 'SmsOtp', check),
    );
    db.transaction(() => {
      if (message && message.phoneNumber !== phoneOf(session)) {
        addFactor(db, session, { method: 'SmsOtp', content: message.phoneNumber });
      }
      noteGiven(context, session, 'SmsOtp');
    });
    return authState(context, session);
  });
}

function authenticatorRoutes(app: FastifyInstance, context: ServiceContext, guard: SignInGuard): void {
  const { db } = context;
  /** Secrets that no right code has confirmed yet. Until then the member's old one stays. */
  const offered = new ShortLived<string>(30);
  /** The counter of the last code that was used with a secret, so that each code works once. */
  const used = new ShortLived<number>(5);

  const isRight = (secret: string | undefined, code: string): boolean => {
    if (!secret) {
      return false;
    }
    const app = new TOTP({ secret });
    const delta = app.validate({ token: code, window: 1, afterCounter: used.get(secret) });
    if (delta !== null) {
      used.set(secret, app.counter() + delta);
    }
    return delta !== null;
  };

  app.post('/adminapi/v1/stytch/totp', async (request): Promise<TotpRegistration> => {
    const session = await requireSession(db, request);
    requireMaySetUp(context, session, 'Totp');
    const secret = new Secret({ size: 20 });
    offered.set(session.id, secret.base32);
    const label = emailOf(context, session);
    const address = new TOTP({ issuer: 'Halvio', label, secret }).toString();
    return { secret: secret.base32, qr_code: await toDataURL(address, { margin: 0, width: 296 }) };
  });

  app.post('/adminapi/v1/stytch/totp/authenticate', async (request) => {
    const session = await requireSession(db, request);
    const code = codeIn(request.body);
    requireAllowed(context, session, 'Totp');
    const current = factorsOf(db, session.memberId, 'Totp')[0]?.content;
    const next = offered.get(session.id);
    if (!current && !next) {
      throw badRequest('No authenticator app is set up.');
    }
    let isNext = false;
    const check = () => {
      isNext = isRight(next, code);
      return isNext || isRight(current, code);
    };
    await guard.attempt(
      request,
      { email: emailOf(context, session), account: session.memberId, refusal: WRONG_CODE },
      noted(context, request, session.memberId, 'Totp', check),
    );
    if (isNext && next) {
      // Asked once more: somebody else may have set up a factor meanwhile.
      requireMaySetUp(context, session, 'Totp');
      offered.delete(session.id);
    }
    db.transaction(() => {
      if (isNext && next) {
        addFactor(db, session, { method: 'Totp', content: next });
      }
      noteGiven(context, session, 'Totp');
    });
    return authState(context, session);
  });
}
