import { AuthContext } from '../session/auth-context';

type Query = Readonly<Record<string, string | boolean | undefined>>;

/** The address with a query of all values that aren't empty. */
export function withQuery(address: string, query: Query): string {
  const present = Object.entries(query).filter(([, value]) => value !== undefined && value !== '');
  const pairs = present.map(([key, value]) => `${key}=${encodeURIComponent(String(value))}`);
  return pairs.length ? `${address}?${pairs.join('&')}` : address;
}

/** The address for the link in a password-reset mail, which leads back into the same sign-in. */
export function passwordResetAddress(base: string, context: AuthContext): string {
  return withQuery(base, {
    electron_protocol: context.electronProtocol,
    is_electron: context.isElectronAuth,
    next_route: context.nextRoute,
    pr_number: context.prNumber,
    is_embed_popup: context.isEmbedPopup || undefined,
    embed_channel_id: context.embedChannelId,
  });
}

/** The address where a new member finishes the registration, in the same preview build if there is one. */
export function registrationAddress(base: string, prNumber: string | undefined): string {
  return withQuery(base, { pr_number: prNumber });
}
