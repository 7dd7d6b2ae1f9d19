import * as oidc from 'openid-client';

import { LoginRequest, ProviderLogin } from './provider-login';

/** Begins a login by OpenID Connect. */
export async function oidcLogin(request: LoginRequest): Promise<ProviderLogin> {
  const config = await discover(request);
  const pkceCodeVerifier = oidc.randomPKCECodeVerifier();
  const expectedNonce = oidc.randomNonce();
  const address = oidc.buildAuthorizationUrl(config, {
    redirect_uri: request.provider.config.callbackUrl ?? '',
    scope: 'openid email profile',
    state: request.state,
    nonce: expectedNonce,
    code_challenge: await oidc.calculatePKCECodeChallenge(pkceCodeVerifier),
    code_challenge_method: 'S256',
    ...(request.email && { login_hint: request.email }),
    ...(request.isAnew && { prompt: 'login' }),
  });
  return {
    address: address.href,
    async finish({ url }) {
      const expected = {
        pkceCodeVerifier,
        expectedNonce,
        expectedState: request.state,
        idTokenExpected: true,
      };
      const tokens = await oidc.authorizationCodeGrant(config, url, expected);
      const claims = tokens.claims();
      // Many providers tell the address only when they are asked for it.
      const person =
        claims && !claims['email'] && config.serverMetadata().userinfo_endpoint
          ? await oidc.fetchUserInfo(config, tokens.access_token, claims.sub)
          : claims;
      const email = person?.['email'];
      return typeof email === 'string' && person?.['email_verified'] !== false ? email : undefined;
    },
  };
}

function discover({ provider, clientSecret, outside }: LoginRequest): Promise<oidc.Configuration> {
  const { authority, clientId } = provider.config;
  // With the whole address it doesn't matter whether the admin has typed a slash at the end.
  const description = new URL(
    authority.includes('/.well-known/')
      ? authority
      : `${authority.trim().replace(/\/+$/, '')}/.well-known/openid-configuration`,
  );
  // Providers that don't say what they take have to take this one.
  const authenticate: oidc.ClientAuth = (server, ...rest) => {
    const methods = server.token_endpoint_auth_methods_supported ?? ['client_secret_basic'];
    const isBasic = methods.includes('client_secret_basic');
    (isBasic ? oidc.ClientSecretBasic(clientSecret) : oidc.ClientSecretPost(clientSecret))(server, ...rest);
  };
  return oidc.discovery(description, clientId.trim(), undefined, authenticate, {
    [oidc.customFetch]: (address, { method, headers, body }) =>
      outside.fetch(address, { method, headers, ...(body && { body: String(body) }) }),
    // `outside` lets nothing else than https pass, except for trying things out on one machine.
    execute: description.protocol === 'http:' ? [oidc.allowInsecureRequests] : [],
  });
}
