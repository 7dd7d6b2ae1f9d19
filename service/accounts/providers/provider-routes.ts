import { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';

import { escapeHtml } from '@common/messages/html';

import { noteSignIn } from '../../audit/sign-in-log';
import { ServiceContext } from '../../core/context';
import { isEmail, isText, readFields, required, requiredField } from '../../core/fields';
import { HttpError, badRequest, found } from '../../core/http-error';
import { FORM_STYLES, formBodies, page } from '../../site/page';
import { authState } from '../auth-records';
import { clientAddress } from '../mailed-links';
import { findMember } from '../members';
import { isPassword } from '../passwords/passwords';
import { Session } from '../sessions/sessions';
import { SignInGuard } from '../sign-in/sign-in-guard';
import { ProviderMethod, ProviderTokens } from './provider-tokens';

const OAUTH_START = '/v1/b2b/public/oauth/:provider/start';
const SSO_START = '/v1/public/sso/start';

type Query = Readonly<Record<string, unknown>>;

/** What somebody signs in to, and with which provider. */
interface Start {
  readonly method: ProviderMethod;
  readonly provider: string;
  readonly organizationId: string;
  readonly returnAddress: string;
  readonly email: string;
}

const form = (provider: string, email: string, error = '') =>
  page(
    escapeHtml(provider),
    `<p class="second">This page stands in for ${escapeHtml(provider)}. Log in with the password of your Halvio
      account.</p>
    <form method="post">
      <label>Email address
        <input name="email" type="email" autocomplete="username" required value="${escapeHtml(email)}"></label>
      <label>Password
        <input name="password" type="password" autocomplete="current-password" required autofocus></label>
      ${error && `<p class="error" role="alert">${escapeHtml(error)}</p>`}
      <button>Log in</button>
    </form>`,
    FORM_STYLES,
  );

/**
 * Stands in for the providers with which people can sign in instead of a password: the start pages to which
 * the client sends them, and the exchange of the token that they bring back.
 */
export function providerRoutes(app: FastifyInstance, context: ServiceContext, guard: SignInGuard): void {
  const tokens = new ProviderTokens(context);

  const startOf = (query: Query, provider: string | undefined): Start => {
    const text = (name: string) => requiredField(query, name, isText);
    // Checked before anything is typed, because a token will go there.
    const returnAddress = clientAddress(context, text('login_redirect_url'));
    const { provider_login_hint: hint } = readFields(query, { provider_login_hint: isText });
    // Only some starts name the address by themselves.
    const common = {
      returnAddress,
      email: hint ?? new URL(returnAddress).searchParams.get('requested_email') ?? '',
    };
    if (provider === undefined) {
      const connection = found(
        context.db.get<{ name: string; organizationId: string }>(
          `SELECT identity_providers.record ->> 'displayName' AS name, stytch_id AS organizationId
           FROM identity_providers JOIN orgs ON orgs.id = org_id WHERE identity_providers.id = ?`,
          text('connection_id'),
        ),
      );
      return {
        ...common,
        method: 'sso',
        provider: connection.name,
        organizationId: connection.organizationId,
      };
    }
    const organizationId = text('organization_id');
    if (provider === 'google') {
      return { ...common, method: 'google_oauth', provider: 'Google', organizationId };
    }
    if (provider === 'microsoft') {
      return { ...common, method: 'microsoft_oauth', provider: 'Microsoft', organizationId };
    }
    throw badRequest('This provider is unknown.');
  };

  const show = (reply: FastifyReply, html: string, status = 200) =>
    reply.code(status).type('text/html; charset=utf-8').send(html);

  const signIn = async (start: Start, request: FastifyRequest, reply: FastifyReply) => {
    const fields = readFields(request.body, { email: isEmail, password: isText });
    const email = required(fields.email, 'email').trim();
    const password = required(fields.password, 'password');
    const member = findMember(context.db, email, start.organizationId);
    try {
      await guard.attempt(email, 'The e-mail address or the password is wrong.', async () => {
        const isRight = await isPassword(password, member?.passwordHash ?? null);
        if (!isRight) {
          noteSignIn(context, request, member?.id, start.method, 'Failure');
        }
        return isRight;
      });
    } catch (error) {
      if (error instanceof HttpError) {
        return show(reply, form(start.provider, email, error.message), error.statusCode);
      }
      throw error;
    }
    const address = new URL(start.returnAddress);
    address.searchParams.set('stytch_token_type', start.method === 'sso' ? 'sso' : 'oauth');
    address.searchParams.set('token', tokens.issue({ memberId: member?.id ?? '', method: start.method }));
    return reply.redirect(address.href, 303);
  };

  void app.register(async (pages) => {
    formBodies(pages);
    for (const url of [OAUTH_START, SSO_START]) {
      const read = (request: { query: unknown; params: unknown }) =>
        startOf(request.query as Query, (request.params as { provider?: string }).provider);
      pages.get(url, (request, reply) => {
        const { provider, email } = read(request);
        return show(reply, form(provider, email));
      });
      pages.post(url, (request, reply) => signIn(read(request), request, reply));
    }
  });

  const enter = (request: FastifyRequest, session: Session) => {
    noteSignIn(context, request, session.memberId, session.primaryFactor);
    return authState(context, session);
  };
  app.post('/adminapi/v1/stytch/oauth/authenticate', (request) => {
    const token = requiredField(request.body, 'oauth_token', isText);
    const { requested_email } = readFields(request.body, { requested_email: isText });
    return enter(request, tokens.redeem(token, false, requested_email));
  });
  app.post('/adminapi/v1/stytch/sso/authenticate', (request) =>
    enter(request, tokens.redeem(requiredField(request.body, 'sso_token', isText), true)),
  );
}
