import { Service, signal } from '@angular/core';

/** The connection whose invitation is open over the window, so that no card tells of it as well. */
@Service()
export class ShownInvite {
  readonly externalConnectionId = signal<string | undefined>(undefined);
}
