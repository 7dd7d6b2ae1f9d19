/** Where a sign-in came from, and where it leads once it is complete. */
export interface AuthContext {
  /** The browser signs somebody in for the desktop app, which takes the session over. */
  readonly isElectronAuth: boolean;
  readonly nextRoute: string;
  /** The preview build to return to; empty for none. */
  readonly prNumber: string;
  /** The desktop app's URL scheme. A link of this scheme carries both tokens. */
  readonly electronProtocol: string;
  /** Set when the person signs in to accept an invitation to an external connection. */
  readonly externalConnectionId?: string;
  /** True in the sign-in pop-up of an embed. */
  readonly isEmbedPopup?: boolean;
  /** The name of the broadcast channel between the pop-up and its embed. */
  readonly embedChannelId?: string;
}

const DESKTOP_SCHEME = /^halvio[a-z0-9]*$/;

/**
 * Checks a context that comes from a page's address, which anybody may have written: only this product's own
 * app may get the tokens.
 */
export function soundAuthContext(context: AuthContext, configuredScheme: string): AuthContext {
  return {
    ...context,
    electronProtocol: DESKTOP_SCHEME.test(context.electronProtocol)
      ? context.electronProtocol
      : configuredScheme,
    prNumber: /^\d+$/.test(context.prNumber) ? context.prNumber : '',
  };
}

/** Reads the context of an embed's sign-in pop-up from the address; nothing on any other page. */
export function embedPopupContext(query: URLSearchParams): AuthContext | undefined {
  const embedChannelId = query.get('embed_channel_id');
  if (query.get('is_embed_popup') !== 'true' || !embedChannelId) {
    return undefined;
  }
  return {
    isElectronAuth: false,
    nextRoute: query.get('next_route') ?? '/',
    prNumber: query.get('pr_number') ?? '',
    electronProtocol: query.get('electron_protocol') ?? '',
    isEmbedPopup: true,
    embedChannelId,
  };
}
