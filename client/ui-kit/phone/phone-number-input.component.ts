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
import { latinDigits } from '@common/text/latin-digits';

import { loadNumberRules } from './number-rules';
import { INVALID_NUMBER, numberErrorMessage, withCountryCode } from './phone-number';

/** A template whose placeholders the library fills in. */
const COUNTRY_LABEL = '${countryName} (${dialCode})';

/**
 * A field for telephone numbers of any country. It shows the number as typed; the form gets it with its
 * country code. It validates the number itself, in place of the form control.
 */
@Component({
  selector: 'vyn-phone-number-input',
  templateUrl: './phone-number-input.component.html',
  styleUrls: ['./country-flags.scss', './phone-number-input.component.scss'],
  // The library creates most of the elements, which scoped styles wouldn't reach.
  encapsulation: ViewEncapsulation.None,
  host: {
    '[class.disabled]': 'isDisabled()',
    '(document:click)': 'closeOutside($event)',
    // The build copies the pictures there (`angular.json`).
    '[style.--iti-path-flags-1x]': '"url(assets/phone/flags.webp)"',
    '[style.--iti-path-flags-2x]': '"url(assets/phone/flags@2x.webp)"',
  },
})
export class PhoneNumberInputComponent implements ControlValueAccessor {
  readonly showErrors = input(true);
  readonly showCountries = input(true);
  readonly placeholder = input('');
  readonly requireValue = input(true);
  /** The id for the field's label, which has to be unique on the page. */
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
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private readonly countries = viewChild.required<ElementRef<HTMLElement>>('countries');

  private widget: Iti | undefined;
  /** The form's value, as far as the field knows it. */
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
    // The library reports this change as if a person had made it.
    this.isWriting = true;
    this.widget?.setNumber(this.value);
    this.isWriting = false;
  }

  registerOnChange(changed: (value: string) => void): void {
    this.changed = changed;
  }

  /** Does nothing: the field decides itself when to show its error, so the control stays untouched. */
  registerOnTouched(): void {
    return;
  }

  setDisabledState(isDisabled: boolean): void {
    this.isDisabled.set(isDisabled);
    this.widget?.setDisabled(isDisabled);
  }

  /** Takes over the number. It also runs when another country is chosen. */
  protected take(): void {
    if (this.widget && !this.isWriting) {
      this.hasTyped = true;
      this.value = this.fullNumber(this.widget);
      this.changed(this.value);
    }
  }

  /** The library only listens for such clicks some time after it has opened its list. */
  protected closeOutside({ target }: Event): void {
    if (!this.host.contains(target as Node)) {
      this.widget?.closeCountrySelector();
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
      // Without a list the flag is no button, and its label needs a role.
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
      // Only the status has changed, so the errors are set without a new value.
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
    // Until the rules are loaded, no number counts as wrong.
    const isFine = !intlTelInput.utils || widget.isValidNumber();
    return isFine ? '' : numberErrorMessage(widget.getValidationError());
  }

  private fullNumber(widget: Iti): string {
    return intlTelInput.utils
      ? latinDigits(widget.getNumber())
      : withCountryCode(latinDigits(this.field().nativeElement.value), widget.getSelectedCountry());
  }

  /** Shows the list. The library has filled it and tried to focus its search field, but both were hidden. */
  private showList(): void {
    const list = this.countries().nativeElement;
    list.showPopover();
    list.querySelector('[role=dialog]')?.setAttribute('aria-label', 'Countries');
    list.querySelector('input')?.focus();
    list.querySelector('.iti__highlight')?.scrollIntoView({ block: 'nearest' });
  }

  private hideList(): void {
    this.countries().nativeElement.hidePopover();
  }
}
