import { ServiceContext } from '../../core/context';
import { newToken } from '../../core/secrets';
import { ShortLived } from '../../core/short-lived';
import { ProviderAccess } from '../../orgs/identity-providers';
import { LoginRequest, ProviderAnswer, ProviderLogin, Start } from './provider-login';

interface BegunLogin extends ProviderLogin {
  readonly start: Start;
  readonly isAnew: boolean;
}

/** Sends people to the providers that their orgs run, and hears from there who they are. */
export class OrgProviders {
  /** The logins that have begun. They last as long as the client expects somebody back. */
  private readonly logins = new ShortLived<BegunLogin>(15);

  constructor(private readonly context: ServiceContext) {}

  /** The address of the provider's login page, or why there is none. */
  async begin(
    start: Start,
    access: ProviderAccess,
    isAnew = false,
  ): Promise<{ address?: string; refusal?: string }> {
    const state = newToken();
    try {
      const { outside } = this.context;
      const login = await beginLogin({ ...access, outside, state, email: start.email, isAnew });
      this.logins.set(keyOf(access.provider.id, state), { ...login, start, isAnew });
      return { address: login.address };
    } catch (error) {
      return { refusal: explain(start, error) };
    }
  }

  /** The login to which an answer belongs. Each takes one answer. */
  take(providerId: string, state: string): BegunLogin | undefined {
    const key = keyOf(providerId, state);
    const login = this.logins.get(key);
    this.logins.delete(key);
    return login;
  }

  async finish(
    { start, finish }: BegunLogin,
    answer: ProviderAnswer,
  ): Promise<{ email?: string; refusal: string }> {
    try {
      const email = (await finish(answer))?.trim();
      return { ...(email && { email }), refusal: `${start.provider} doesn't tell your e-mail address.` };
    } catch (error) {
      return { refusal: explain(start, error) };
    }
  }
}

/** Few services ever need these libraries, so they load with the first login. */
const beginLogin = async (request: LoginRequest): Promise<ProviderLogin> =>
  request.provider.type === 'OIDC'
    ? (await import('./oidc-login')).oidcLogin(request)
    : (await import('./saml-login')).samlLogin(request);

const keyOf = (providerId: string, state: string) => `${providerId} ${state}`;

/** Says what is wrong in the provider's own words, so that an admin knows which setting to look at. */
function explain({ provider }: Start, error: unknown): string {
  const { error: code, message, cause } = error as Error & { readonly error?: string };
  if (code === 'access_denied') {
    return `You haven't logged in with ${provider}.`;
  }
  const { message: deeper, code: network } = (cause ?? {}) as NodeJS.ErrnoException;
  const reason = code ?? (deeper || network || message);
  return `The login with ${provider} doesn't work. Please tell an admin of your organization: "${reason}"`;
}
