import { signal, untracked } from '@angular/core';

/**
 * Lets a lower layer call a higher one, which it must not import. The lower layer declares the interface and
 * holds the port; the higher one registers itself. Until then the port is empty, and callers do without.
 */
export class Port<Interface extends object> {
  private readonly registered = signal<Interface | undefined>(undefined);
  /** Whoever has registered, as a signal for templates and `computed`. */
  readonly holder = this.registered.asReadonly();

  /** Whoever has registered now, for commands. */
  get now(): Interface | undefined {
    return untracked(this.registered);
  }

  register(holder: Interface): void {
    this.registered.set(holder);
  }
}
