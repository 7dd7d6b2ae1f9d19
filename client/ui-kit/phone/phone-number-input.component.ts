import {
  ChangeDetectorRef,
  Component,
  DestroyRef,
  ElementRef,
  ViewEncapsulation,
  afterNextRender,
  computed,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { ControlValueAccessor, NgControl, ValidationErrors } from '@angular/forms';
import intlTelInput, { Iti } from 'intl-tel-input';

import { LoggerService } from '@client/core/logging/logger.service';

import { DialogHold } from '../dialog/dialog-hold';
import { loadNumberRules } from './number-rules';
import { INVALID_NUMBER, numberErrorMessage, withCountryCode } from './phone-number';

/** The library fills it in. */
const COUNTRY_LABEL = '${countryName} (${dialCode})';

/**
 * A field for a telephone number of any country. It shows what was typed; the form holds the number as it is
 * dialled from abroad. It brings its own validation, in place of the control's.
 */
@Component({
  selector: 'vyn-phone-number-input',
  templateUrl: './phone-number-input.component.html',
  styleUrls: ['./country-flags.scss', './phone-number-input.component.scss'],
  // The library makes most of the elements.
  encapsulation: ViewEncapsulation.None,
  host: {
    '[class.disabled]': 'isDisabled()',
    // The build puts them there (`angular.json`).
    '[style.--iti-path-flags-1x]': '"url(assets/phone/flags.webp)"',
    '[style.--iti-path-flags-2x]': '"url(assets/phone/flags@2x.webp)"',
  },
})
export class PhoneNumberInputComponent implements ControlValueAccessor {
  readonly showErrors = input(true);
  readonly showCountries = input(true);
  readonly placeholder = input('');
  readonly requireValue = input(true);
  /** For the label of the field; each one on a page needs its own. */
  readonly fieldId = input('phone');

  protected readonly isDisabled = signal(false);
  protected readonly wasLeft = signal(false);
  protected readonly error = signal('');
  protected readonly shownError = computed(() =>
    this.showErrors() && this.wasLeft() && !this.isDisabled() ? this.error() : '',
  );

  private readonly ngControl = inject(NgControl, { self: true });
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly logger = inject(LoggerService);
  private readonly dialog = new DialogHold();
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private readonly countries = viewChild.required<ElementRef<HTMLElement>>('countries');

  private widget: Iti | undefined;
  /** What the form holds, as far as this field knows. */
  private value = '';
  private isWriting = false;
  private hasTyped = false;
  private changed: (value: string) => void = () => undefined;

  constructor() {
    this.ngControl.valueAccessor = this;
    afterNextRender(() => this.start());
    inject(DestroyRef).onDestroy(() => {
      this.widget?.destroy();
      this.widget = undefined;
    });
  }

  writeValue(value: string | null | undefined): void {
    if ((value ?? '') === this.value) {
      return;
    }
    this.value = value ?? '';
    this.hasTyped = false;
    // The library tells of this change as if a person had made it.
    this.isWriting = true;
    this.widget?.setNumber(this.value);
    this.isWriting = false;
  }

  registerOnChange(changed: (value: string) => void): void {
    this.changed = changed;
  }

  /** The control stays untouched: this field knows itself when to show its error. */
  registerOnTouched(): void {
    return;
  }

  setDisabledState(isDisabled: boolean): void {
    this.isDisabled.set(isDisabled);
    this.widget?.setDisabled(isDisabled);
  }

  /** Also called when another country was chosen. */
  protected take(): void {
    if (this.widget && !this.isWriting) {
      this.hasTyped = true;
      this.value = this.fullNumber(this.widget);
      this.changed(this.value);
    }
  }

  private start(): void {
    const field = this.field().nativeElement;
    field.value = this.value;
    this.widget = intlTelInput(field, {
      initialCountry: 'us',
      countrySelectorMode: this.showCountries() ? 'DROPDOWN' : 'OFF',
      dropdownParent: this.countries().nativeElement,
      allowedNumberTypes: null,
      placeholderNumberPolicy: 'OFF',
      separateDialCode: false,
      strictMode: false,
      uiTranslations: this.showCountries() ? {} : { selectedCountryAriaLabel: COUNTRY_LABEL },
    });
    if (!this.showCountries()) {
      // Then it is no button, and a label needs a role.
      field.parentElement?.querySelector('.iti__selected-country')?.setAttribute('role', 'img');
    }
    field.addEventListener('open:countryselector', () => this.showList());
    field.addEventListener('close:countryselector', () => this.hideList());

    const control = this.ngControl.control;
    control?.setValidators(() => this.validate());
    control?.updateValueAndValidity({ emitEvent: false });
    this.changeDetector.markForCheck();
    loadNumberRules().then(
      () => this.judgeByRules(),
      (error: unknown) => this.logger.warn('[PhoneNumberInput] The number rules are missing', error),
    );
  }

  private judgeByRules(): void {
    if (this.hasTyped) {
      this.take();
    } else if (this.widget && !this.isDisabled()) {
      // The value is the same, so that only the status is news.
      this.ngControl.control?.setErrors(this.validate());
    }
    this.changeDetector.markForCheck();
  }

  private validate(): ValidationErrors | null {
    const error = this.widget ? this.findError(this.widget) : '';
    this.error.set(error);
    return error ? { invalid: true, error } : null;
  }

  private findError(widget: Iti): string {
    if (!this.field().nativeElement.value.trim()) {
      return this.requireValue() ? INVALID_NUMBER : '';
    }
    // Without the rules nobody can tell, and no number is called wrong.
    const isFine = !intlTelInput.utils || widget.isValidNumber();
    return isFine ? '' : numberErrorMessage(widget.getValidationError());
  }

  private fullNumber(widget: Iti): string {
    return intlTelInput.utils
      ? widget.getNumber()
      : withCountryCode(this.field().nativeElement.value, widget.getSelectedCountry());
  }

  /** The library has filled the list and tried to focus its search, but neither was visible. */
  private showList(): void {
    this.dialog.hold();
    const list = this.countries().nativeElement;
    list.showPopover();
    list.querySelector('[role=dialog]')?.setAttribute('aria-label', 'Countries');
    list.querySelector('input')?.focus();
    list.querySelector('.iti__highlight')?.scrollIntoView({ block: 'nearest' });
  }

  private hideList(): void {
    this.countries().nativeElement.hidePopover();
    this.dialog.release();
  }
}
