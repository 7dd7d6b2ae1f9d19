import { FastifyInstance } from 'fastify';

import type { AuthStatusResponse } from '@common/protocol/auth-records';

import { ServiceContext } from '../../core/context';
import { isText, readFields, required, requiredField } from '../../core/fields';
import { badRequest, forbidden, unauthorized } from '../../core/http-error';
import { authState, isRenewable } from '../auth-records';
import { bearerOf } from '../caller';
import { passOnGiven } from '../second-factors/factors';
import { exchangeSession } from './org-exchange';
import { hasRunOut, isHalfFinished, liveSession, openAgain, revokeLogin } from './sessions';
import { readToken } from './tokens';

/** Keeps sessions alive, takes them to other orgs and ends them. */
export function sessionRoutes(app: FastifyInstance, context: ServiceContext): void {
  const { db } = context;

  app.post('/adminapi/v1/refreshTokens/exchange', async ({ body, query }) => {
    if (!isText(body)) {
      throw badRequest('The body has to be the refresh token.');
    }
    const sessionId = await readToken(db, 'refresh', body);
    const session = sessionId && liveSession(db, sessionId);
    if (!session || !isRenewable(context, session)) {
      throw unauthorized();
    }
    if ((query as { readonly isTakenOver?: string }).isTakenOver !== 'true') {
      return authState(context, session);
    }
    const own = db.transaction(() => {
      const opened = openAgain(db, session);
      passOnGiven(db, session, opened);
      return opened;
    });
    return authState(context, own);
  });

  app.post('/adminapi/v1/stytch/sessions/exchange', async (request) => {
    const fields = readFields(request.body, { session_token: isText, organization_id: isText });
    // A client that had to refresh its token repeats the request with the same body. Only the header then has
    // the new token.
    const sessionId =
      (await readToken(db, 'session', required(fields.session_token, 'session_token'))) ??
      (await readToken(db, 'session', bearerOf(request) ?? ''));
    const session = sessionId && liveSession(db, sessionId);
    if (!session || hasRunOut(db, session.id)) {
      throw unauthorized();
    }
    if (isHalfFinished(db, session.id)) {
      throw forbidden('A second factor is missing.');
    }
    return exchangeSession(context, session, required(fields.organization_id, 'organization_id'), request);
  });

  app.post('/adminapi/v1/stytch/sessions/revoke', async ({ body }): Promise<AuthStatusResponse> => {
    const token = requiredField(body, 'session_token', isText);
    // An expired token is enough to log out, for instance after the computer has slept.
    const sessionId = await readToken(db, 'session', token, { evenIfExpired: true });
    if (!sessionId) {
      throw unauthorized();
    }
    const ended = revokeLogin(db, sessionId);
    context.events.disconnect((listener) => ended.includes(listener.sessionId));
    return { status_code: 200 };
  });
}
