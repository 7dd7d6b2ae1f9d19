/** Where a sign-in came from, and where it leads once it is complete. */
export interface AuthContext {
  /** This browser signs in for the desktop app, which takes the session over. */
  readonly isElectronAuth: boolean;
  readonly nextRoute: string;
  /** The preview build to return to; empty for none. */
  readonly prNumber: string;
  /** The desktop app's URL scheme. A link of this scheme carries both tokens. */
  readonly electronProtocol: string;
  /** The sign-in answers an invitation to an external connection. */
  readonly externalConnectionId?: string;
  /** The sign-in runs in the pop-up of an embed. */
  readonly isEmbedPopup?: boolean;
  /** Names the broadcast channel between the pop-up and its embed. */
  readonly embedChannelId?: string;
}

const DESKTOP_SCHEME = /^halvio[a-z0-9]*$/;

/** A context comes from a page's address, so anybody may have written it: only our own app gets the tokens. */
export function soundAuthContext(context: AuthContext, configuredScheme: string): AuthContext {
  return {
    ...context,
    electronProtocol: DESKTOP_SCHEME.test(context.electronProtocol)
      ? context.electronProtocol
      : configuredScheme,
    prNumber: /^\d+$/.test(context.prNumber) ? context.prNumber : '',
  };
}

/** What an embed's sign-in pop-up finds in its address; nothing on any other page. */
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
