import { ServiceContext } from '../../core/context';
import { ProviderAccess } from '../../orgs/identity-providers';
import { ProviderMethod } from './provider-tokens';

/** What somebody signs in to, and with which provider. */
export interface Start {
  readonly method: ProviderMethod;
  readonly provider: string;
  readonly organizationId: string;
  readonly returnAddress: string;
  readonly email: string;
  /** The org's own provider, if it is one. */
  readonly providerId?: string;
  /** The same with all that a login takes, if it exists outside the demo. */
  readonly access?: ProviderAccess;
}

/** What a browser brings back from a provider. */
export interface ProviderAnswer {
  readonly url: URL;
  /** The fields of a form, if it came with one. */
  readonly fields: Readonly<Record<string, string>>;
}

/** Somebody's way through the login page of an org's own provider. */
export interface ProviderLogin {
  /** The address to which the browser goes. */
  readonly address: string;
  /** The e-mail address that the provider vouches for. Rejects if it vouches for nobody. */
  finish(answer: ProviderAnswer): Promise<string | undefined>;
}

export interface LoginRequest extends ProviderAccess {
  readonly outside: ServiceContext['outside'];
  /** Comes back with the answer, and so tells to which login that belongs. */
  readonly state: string;
  /** Who wants to log in, as far as that is known. */
  readonly email: string;
  /** Whether the provider has to ask, also if somebody is logged in there. */
  readonly isAnew: boolean;
}
