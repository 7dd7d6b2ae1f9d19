import { signal, untracked } from '@angular/core';

/**
 * What a lower layer needs of a higher one, which it must not import. The lower one declares the interface and holds
 * the port; the higher one registers itself when it is there. Until then nobody is, and whoever asks does without.
 */
export class Port<Interface extends object> {
  private readonly registered = signal<Interface | undefined>(undefined);
  /** For templates and `computed`. */
  readonly holder = this.registered.asReadonly();

  /** For commands. */
  get now(): Interface | undefined {
    return untracked(this.registered);
  }

  register(holder: Interface): void {
    this.registered.set(holder);
  }
}
