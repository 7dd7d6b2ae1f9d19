import { DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ControlValueAccessor, NgControl, ValidationErrors } from '@angular/forms';

/** The form control on a component's element. Templates can read its value and state like signals. */
export class BoundControl<Value> implements ControlValueAccessor {
  private readonly control = inject(NgControl, { self: true });
  private readonly destroyRef = inject(DestroyRef);
  private readonly changes = signal(0);

  private readonly current = signal<Value | null | undefined>(undefined);
  readonly value = this.current.asReadonly();
  private readonly disabled = signal(false);
  readonly isDisabled = this.disabled.asReadonly();

  private changed: (value: Value | null) => void = () => undefined;
  /** Tells the control that the person has been at the field, whether or not they changed anything. */
  markAsTouched: () => void = () => undefined;

  constructor() {
    this.control.valueAccessor = this;
  }

  /**
   * Follows the control's changes. Call it in `ngAfterContentInit`: before, a control that is bound by name
   * isn't known.
   */
  follow(): void {
    // Controls of signal forms have no such stream, but the state that is read below consists of signals.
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

  /** Sets the value that the person has chosen. */
  change(value: Value | null): void {
    this.current.set(value);
    this.changed(value);
    this.markAsTouched();
  }

  writeValue(value: Value | null | undefined): void {
    this.current.set(value);
  }

  registerOnChange(changed: (value: Value | null) => void): void {
    this.changed = changed;
  }

  registerOnTouched(touched: () => void): void {
    this.markAsTouched = touched;
  }

  setDisabledState(isDisabled: boolean): void {
    this.disabled.set(isDisabled);
  }
}
