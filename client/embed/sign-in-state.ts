interface SignIn {
  /** The service has refused a request of this page. */
  readonly isRefused: boolean;
  readonly isHandshakeComplete: boolean;
  /** A token that the site or the pop-up has handed over was accepted. */
  readonly hasAcceptedToken: boolean;
  readonly hasTriedToRefresh: boolean;
  readonly hasSession: boolean;
  readonly hasOrg: boolean;
}

/** How far the sign-in of an embed has come: people wait, see the embed, or have to sign in themselves. */
export function signInState(signIn: SignIn): 'authenticating' | 'ready' | 'failed' {
  if (signIn.isRefused) {
    return 'failed';
  }
  if (!signIn.isHandshakeComplete) {
    return 'authenticating';
  }
  if (!signIn.hasAcceptedToken) {
    return 'failed';
  }
  if (!signIn.hasTriedToRefresh) {
    return 'authenticating';
  }
  return signIn.hasSession && signIn.hasOrg ? 'ready' : 'failed';
}
