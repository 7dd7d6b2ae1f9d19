import { DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NgControl, ValidationErrors } from '@angular/forms';

/** The form control on a component's own element, readable in its template like signals. */
export class ControlState {
  private readonly control = inject(NgControl, { self: true });
  private readonly destroyRef = inject(DestroyRef);
  private readonly changes = signal(0);

  /** Call it in `ngAfterContentInit`: only then is a control that is bound by name known. */
  follow(): void {
    // A signal form's control has no such stream; what is read below are signals then.
    this.control.control?.events?.pipe(takeUntilDestroyed(this.destroyRef)).subscribe(() => {
      this.changes.update((count) => count + 1);
    });
  }

  errors(): ValidationErrors | null {
    this.changes();
    return this.control.errors;
  }

  touched(): boolean {
    this.changes();
    return !!this.control.touched;
  }
}
