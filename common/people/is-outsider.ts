interface Someone {
  readonly isGuestUser?: boolean;
  readonly isConnectedUser?: boolean;
}

/** Guests and people of connected orgs, who see only places that they were added to. */
export const isOutsider = (user: Someone | null | undefined): boolean =>
  Boolean(user?.isGuestUser || user?.isConnectedUser);
