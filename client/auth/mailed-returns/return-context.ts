import { ParamMap } from '@angular/router';

import { AuthContext } from '@client/core/session/auth-context';

/** Reads from an address to which sign-in it returns. */
export function returnContext(query: ParamMap): AuthContext {
  const text = (key: string) => query.get(key) ?? '';
  return {
    isElectronAuth: text('is_electron') === 'true',
    nextRoute: text('next_route') || '/',
    prNumber: text('pr_number'),
    electronProtocol: text('electron_protocol'),
    externalConnectionId: text('external_connection_id') || undefined,
    isEmbedPopup: text('is_embed_popup') === 'true',
    embedChannelId: text('embed_channel_id') || undefined,
  };
}
