import { randomUUID } from 'node:crypto';

import type { MfaConfig, MfaMethod } from '@common/protocol/auth-records';
import type { SecurityPolicy } from '@common/protocol/org-records';

import { ServiceContext } from '../../core/context';
import { Database } from '../../core/database';
import { badRequest, forbidden } from '../../core/http-error';
import { securityPolicyOf } from '../../orgs/orgs';
import { Session } from '../sessions/sessions';

/** A second factor that a member has set up. */
export interface Factor {
  readonly id: string;
  readonly method: MfaMethod;
  /** The phone number, the secret of the authenticator app, or the public key as JSON. */
  readonly content: string;
  /** Only keys have one. */
  readonly name: string | null;
  readonly addedAt: string;
}

type SessionOfMember = Pick<Session, 'id' | 'memberId'>;

const NAMES: Record<MfaMethod, string> = {
  SmsOtp: 'codes by text message',
  Totp: 'authenticator apps',
  Passkey: 'security keys',
};

export function factorsOf(db: Database, memberId: string, method?: MfaMethod): Factor[] {
  return db.all<Factor>(
    `SELECT id, method, content, name, added_at AS addedAt FROM second_factors
     WHERE member_id = ?1 AND (?2 IS NULL OR method = ?2) ORDER BY rowid`,
    memberId,
    method ?? null,
  );
}

/** A member has one phone and one authenticator app, but any number of keys. */
export function addFactor(
  db: Database,
  session: SessionOfMember,
  { id = randomUUID(), method, content, name }: Pick<Factor, 'method' | 'content'> & Partial<Factor>,
): void {
  if (method !== 'Passkey') {
    removeFactors(db, session, method);
  }
  db.run(
    'INSERT INTO second_factors (id, member_id, method, content, name, added_at) VALUES (?, ?, ?, ?, ?, ?)',
    id,
    session.memberId,
    method,
    content,
    name ?? null,
    new Date().toISOString(),
  );
}

/**
 * Removes factors that somebody has in this session. Other sessions that still wait for one end: without it, the
 * password alone would be enough for them.
 */
export function removeFactors(
  db: Database,
  { id: sessionId, memberId }: SessionOfMember,
  method: MfaMethod,
  id?: string,
): void {
  const removed = db.run(
    'DELETE FROM second_factors WHERE member_id = ?1 AND method = ?2 AND (?3 IS NULL OR id = ?3)',
    memberId,
    method,
    id ?? null,
  );
  if (removed > 0) {
    db.run(
      `UPDATE sessions SET revoked_at = ?
       WHERE member_id = ? AND id <> ? AND is_half_finished AND revoked_at IS NULL`,
      new Date().toISOString(),
      memberId,
      sessionId,
    );
  }
}

/** A session, and the member as whom it acts or wants to act. */
type Claim = Pick<Session, 'id' | 'memberId'>;

const policyFor = (context: ServiceContext, { memberId }: Claim): SecurityPolicy => {
  const orgId = context.db.get<{ org_id: string }>('SELECT org_id FROM users WHERE id = ?', memberId)?.org_id;
  return securityPolicyOf(context, orgId ?? '');
};

/** Notes that the person has proved a second factor in this session. */
export function noteGiven({ db }: ServiceContext, session: Session, method: MfaMethod): void {
  db.run(
    'INSERT OR IGNORE INTO given_factors (session_id, member_id, method) VALUES (?, ?, ?)',
    session.id,
    session.memberId,
    method,
  );
}

/** Lets a session in another org know which second factors the person has given on the way there. */
export function passOnGiven(db: Database, from: Session, to: Session): void {
  db.run(
    'INSERT INTO given_factors SELECT ?, member_id, method FROM given_factors WHERE session_id = ?',
    to.id,
    from.id,
  );
}

/**
 * The methods that count as given. Who has a factor in this org has to give that one: another org may let
 * people set one up with their password alone.
 */
function givenMethods(db: Database, { id, memberId }: Claim, hasOwn: boolean): MfaMethod[] {
  return db
    .all<{ method: MfaMethod }>(
      'SELECT DISTINCT method FROM given_factors WHERE session_id = ? AND (member_id = ? OR NOT ?)',
      id,
      memberId,
      Number(hasOwn),
    )
    .map(({ method }) => method);
}

export interface FactorState {
  readonly config: MfaConfig;
  readonly given: readonly MfaMethod[];
  /** Those of this org's own factors that the person has proved, which lets them change the others. */
  readonly proved: readonly MfaMethod[];
  /** Until the person has given a second factor, the session is good for nothing else. */
  readonly isMissing: boolean;
}

/** Decides by the same rule as the client whether somebody who has these factors still needs to give one. */
function judge(context: ServiceContext, claim: Claim, factors: readonly Factor[]) {
  const { mfaRequired, mfaMethods: allowed } = policyFor(context, claim);
  const hasUsable = factors.some(({ method }) => allowed.includes(method));
  const given = givenMethods(context.db, claim, hasUsable);
  const isMissing = (mfaRequired || hasUsable) && !given.some((method) => allowed.includes(method));
  return { allowed, given, isMissing };
}

/** Whether a session would have to give a second factor before it can go on as this member. */
export const lacksFactor = (context: ServiceContext, claim: Claim): boolean =>
  judge(context, claim, factorsOf(context.db, claim.memberId)).isMissing;

/**
 * What a session has given and still needs. A factor that was added after its beginning doesn't count, so that
 * nobody is locked out of their open pages.
 */
export function factorState(context: ServiceContext, session: Session): FactorState {
  const { db } = context;
  const all = factorsOf(db, session.memberId);
  const since = db.get<{ at: string }>('SELECT created_at AS at FROM sessions WHERE id = ?', session.id)?.at;
  const former = all.filter(({ addedAt }) => addedAt <= (since ?? ''));
  const { allowed, given, isMissing } = judge(context, session, former);
  const shown = isMissing ? all : former;
  const of = (method: MfaMethod) => shown.filter((factor) => factor.method === method);
  return {
    given,
    proved: givenMethods(db, session, true),
    isMissing,
    config: {
      member_mfa_options: {
        mfa_phone_number: of('SmsOtp')[0]?.content,
        totp_registration_id: of('Totp')[0]?.id,
        fido2_credentials: of('Passkey').map(({ id, name }) => ({ id, nickName: name })),
      },
      mfa_methods: allowed,
      member_default_mfa_option: defaultMethod(db, session.memberId),
    },
  };
}

export const defaultMethod = (db: Database, memberId: string) =>
  db.get<{ method: MfaMethod | null }>(
    'SELECT default_mfa_method AS method FROM users WHERE id = ?',
    memberId,
  )?.method ?? undefined;

/** Answers 400 for a method that the org doesn't allow. */
export function requireAllowed(context: ServiceContext, session: Session, method: MfaMethod): void {
  if (!policyFor(context, session).mfaMethods.includes(method)) {
    throw badRequest(`Your organization doesn't allow ${NAMES[method]}. Please choose another method.`);
  }
}

/**
 * Answers 403 to whoever has a usable factor and hasn't given it in this session. Otherwise the password alone
 * would be enough to replace it.
 */
export function requireGiven(context: ServiceContext, session: Session): void {
  const { mfaMethods: allowed } = policyFor(context, session);
  const hasUsable = factorsOf(context.db, session.memberId).some(({ method }) => allowed.includes(method));
  if (hasUsable && !givenMethods(context.db, session, true).length) {
    throw forbidden('Your account already has a second factor. Please log in again and use that one first.');
  }
}

export function requireMaySetUp(context: ServiceContext, session: Session, method: MfaMethod): void {
  requireAllowed(context, session, method);
  requireGiven(context, session);
}
