/*
 * Serves the pages between the client and a sign-in provider, and trades the resulting token for a
 * session. A start page turns its query into a `Start`, which leads either to an org's real
 * provider or to a password form that plays one. Both ways end in `goBack`, which sends the
 * browser to the client with a token for a member or for a refusal. The session is opened only
 * when the client posts that token to an authenticate route, where the sign-in is also noted.
 */
import { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';

import { escapeHtml } from '@common/messages/html';

import { noteSignIn } from '../../audit/sign-in-log';
import { ServiceContext } from '../../core/context';
import { isEmail, isLongText, isText, readFields, required, requiredField } from '../../core/fields';
import { HttpError, badRequest, notFound } from '../../core/http-error';
import { ProviderAccess, providerAccess } from '../../orgs/identity-providers';
import { FORM_STYLES, formBodies, page } from '../../site/page';
import { authState } from '../auth-records';
import { clientAddress } from '../mailed-links';
import { findMember } from '../members';
import { isPassword } from '../passwords/passwords';
import { Session } from '../sessions/sessions';
import { SignInGuard } from '../sign-in/sign-in-guard';
import { OrgProviders } from './org-providers';
import { Start } from './provider-login';
import { ProviderTokens } from './provider-tokens';

/**
 * The `:provider` part is what tells the two starts apart: the SSO address has none, so `startOf`
 * gets undefined there.
 */
const OAUTH_START = '/v1/b2b/public/oauth/:provider/start';
const SSO_START = '/v1/public/sso/start';
const SSO_CALLBACK = '/v1/public/sso/callback/:providerId';

type Query = Readonly<Record<string, unknown>>;

/** Nobody can ever run a provider at such an address, so the service plays those of the demo. */
const isPlayed = ({ provider: { type, config } }: ProviderAccess) =>
  URL.parse(type === 'OIDC' ? config.authority : config.metadataUrl)?.hostname.endsWith('.example') ?? false;

/**
 * The form has no `action`, so it posts to its own address with the query intact, and the POST
 * route can work out the same `Start` again. Names and addresses come from settings or the query,
 * hence the escaping.
 */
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

const OVER = page(
  'This login is over',
  `<p class="second">It took too long, or it has been used already.</p>
    <p><a href="/login">Log in again</a></p>`,
);

/**
 * The providers with which people can sign in instead of a password: the start pages to which the client sends
 * them, and the exchange of the token that they bring back. An org's own provider is asked for real; the service
 * stands in for all others.
 */
export function providerRoutes(app: FastifyInstance, context: ServiceContext, guard: SignInGuard): void {
  // Shared by all routes below, since a token issued in `goBack` has to be found by `redeem`.
  const tokens = new ProviderTokens(context);
  const orgProviders = new OrgProviders(context);

  const startOf = (query: Query, provider: string | undefined): Start => {
    const text = (name: string) => requiredField(query, name, isText);
    // Checked before anything is typed, because a token will go there.
    const returnAddress = clientAddress(context, text('login_redirect_url'));
    // A hint in the query wins over the `requested_email` inside the return address. With neither,
    // the address is '' and counts as unknown.
    const { provider_login_hint: hint } = readFields(query, { provider_login_hint: isText });
    // Only some starts name the address by themselves.
    const common = {
      returnAddress,
      email: hint ?? new URL(returnAddress).searchParams.get('requested_email') ?? '',
    };
    // The org comes from the connection here, not from the query. `access` is left out for a
    // played provider, and its presence is what later decides between redirect and form.
    if (provider === undefined) {
      const access = providerAccess(context, text('connection_id'));
      return {
        ...common,
        method: 'sso',
        provider: access.provider.displayName,
        providerId: access.provider.id,
        organizationId: access.organizationId,
        ...(!isPlayed(access) && { access }),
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

  // A refusal goes into the token rather than the address, and the client learns of it when it
  // redeems. The 303 makes the browser continue with a GET even after a posted form.
  const goBack = (start: Start, reply: FastifyReply, proved: { memberId: string; refusal?: string }) => {
    const address = new URL(start.returnAddress);
    address.searchParams.set('stytch_token_type', start.method === 'sso' ? 'sso' : 'oauth');
    const { method, providerId } = start;
    address.searchParams.set('token', tokens.issue({ ...proved, method, providerId }));
    return reply.redirect(address.href, 303);
  };

  const refuse = (start: Start, reply: FastifyReply, refusal: string) =>
    goBack(start, reply, { memberId: '', refusal });

  // `begin` reports failures as a refusal instead of rejecting, so a provider that can't be
  // reached also leads back to the client.
  const leave = async (start: Start, access: ProviderAccess, reply: FastifyReply, isAnew = false) => {
    const { address, refusal = '' } = await orgProviders.begin(start, access, isAnew);
    return address ? reply.redirect(address, 303) : refuse(start, reply, refusal);
  };

  const comeBack = async (request: FastifyRequest, reply: FastifyReply) => {
    const { providerId } = request.params as { providerId: string };
    // An answer by redirect has no body, so an empty object stands in and both fields stay
    // undefined.
    const fields = readFields(request.body ?? {}, { SAMLResponse: isLongText, RelayState: isText });
    // `request.url` holds only path and query, while the login libraries need a whole address.
    const url = new URL(request.url, context.url);
    // A posted SAML form returns the state as `RelayState`, OpenID Connect returns it in the
    // query. It has to fit the provider in the path as well, because both make up the key of the
    // login.
    const state = fields.RelayState ?? url.searchParams.get('state') ?? '';
    // Taking removes the login before the answer is looked at, so a reloaded callback gets the
    // page for a login that is over.
    const login = orgProviders.take(providerId, state);
    if (!login) {
      return show(reply, OVER, 400);
    }
    const { start } = login;
    const { email, refusal } = await orgProviders.finish(login, { url, fields });
    if (!email) {
      return refuse(start, reply, refusal);
    }
    // Somebody else may still be logged in there: on a shared computer, or with a second account.
    const isOther = start.email !== '' && start.email.trim().toLowerCase() !== email.toLowerCase();
    // If Ann was expected and the provider says Mara, it is asked once more with `isAnew`. That
    // login carries the flag, so a second answer of Mara goes on to the member lookup instead of
    // round in a circle.
    if (isOther && start.access && !login.isAnew) {
      return leave(start, start.access, reply, true);
    }
    // The provider vouches only for an address. Whether it belongs to a member is looked up in the
    // org of the start.
    const member = findMember(context.db, email, start.organizationId);
    return member
      ? goBack(start, reply, { memberId: member.id })
      : refuse(start, reply, `You have logged in as ${email}, but nobody here has that address.`);
  };

  const signIn = async (start: Start, request: FastifyRequest, reply: FastifyReply) => {
    const fields = readFields(request.body, { email: isEmail, password: isText });
    const email = required(fields.email, 'email').trim();
    const password = required(fields.password, 'password');
    const member = findMember(context.db, email, start.organizationId);
    try {
      await guard.attempt(
        request,
        { email, refusal: 'The e-mail address or the password is wrong.' },
        async () => {
          // An unknown member is checked against null, which takes as long as a real check and is
          // never right. So neither the time nor the message tells whether the address exists.
          const isRight = await isPassword(password, member?.passwordHash ?? null);
          if (!isRight) {
            // Only failures are noted here. A success is noted in `enter`, once the token is
            // redeemed.
            noteSignIn(context, request, member?.id, start.method, 'Failure');
          }
          return isRight;
        },
      );
    } catch (error) {
      // Expected refusals show the form again with the address kept and their own status. Other
      // errors go on to the server's handler.
      if (error instanceof HttpError) {
        return show(reply, form(start.provider, email, error.message), error.statusCode);
      }
      throw error;
    }
    return goBack(start, reply, { memberId: member?.id ?? '' });
  };

  // Registering gives the pages a scope of their own, so form bodies are set up for them and not
  // for the JSON routes below.
  void app.register(async (pages) => {
    formBodies(pages);
    for (const url of [OAUTH_START, SSO_START]) {
      const read = (request: { query: unknown; params: unknown }) =>
        startOf(request.query as Query, (request.params as { provider?: string }).provider);
      pages.get(url, (request, reply) => {
        const start = read(request);
        return start.access
          ? leave(start, start.access, reply)
          : show(reply, form(start.provider, start.email));
      });
      pages.post(url, (request, reply) => {
        const start = read(request);
        // A real provider has to be asked itself. Without this, a post to its start page would let
        // a Halvio password take its place.
        if (start.access) {
          throw notFound();
        }
        return signIn(start, request, reply);
      });
    }
    pages.get(SSO_CALLBACK, comeBack);
    pages.post(SSO_CALLBACK, comeBack);
  });

  // `redeem` runs as an argument, thus before this body, and throws for a bad token. Only a
  // session that was opened is noted.
  const enter = (request: FastifyRequest, session: Session) => {
    noteSignIn(context, request, session.memberId, session.primaryFactor);
    return authState(context, session);
  };
  app.post('/adminapi/v1/stytch/oauth/authenticate', (request) => {
    const token = requiredField(request.body, 'oauth_token', isText);
    // The client may name who was meant to sign in, and `redeem` refuses a token for anybody else.
    // The `false` keeps SSO tokens out of this route, as `true` keeps the others out of the next.
    const { requested_email } = readFields(request.body, { requested_email: isText });
    return enter(request, tokens.redeem(token, false, requested_email));
  });
  app.post('/adminapi/v1/stytch/sso/authenticate', (request) =>
    enter(request, tokens.redeem(requiredField(request.body, 'sso_token', isText), true)),
  );
}
