import { DestroyRef } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { AbstractControl, ValidationErrors, ValidatorFn, Validators } from '@angular/forms';
import { Observable } from 'rxjs';

const PHONE = /^\D?\d{3}\D{0,2}\d{3}\D?\d{4}$/;
const LOCALHOST = /^localhost(:\d+)?$/;
const ZERO_WIDTH_SPACES = /\u200B/g;

/** The framework's validators and those of this program, under one name. */
export class FormValidators extends Validators {
  static requireNonWs(this: void, control: AbstractControl): ValidationErrors | null {
    return trimmed(control.value) ? null : { requireNonWs: true };
  }

  /** Refuses a text that the list contains at the time of checking. */
  static NotInStringListValidator(this: void, currentList: () => readonly string[]): ValidatorFn {
    return (control) => {
      const text = trimmed(control.value);
      return text && currentList().includes(text) ? { duplicate: true } : null;
    };
  }

  /** Ten digits, grouped as people write them in North America. */
  static phone(this: void, control: AbstractControl): ValidationErrors | null {
    return PHONE.test(String(control.value ?? '')) ? null : { phone: true };
  }

  /**
   * Whether a text looks like a web address. It accepts any scheme, so check for http(s)
   * before a value becomes a link.
   */
  static validateWebsite(this: void, text: string): boolean {
    const [host = ''] = text
      .replace('http://', '')
      .replace('https://', '')
      .replace('www.', '')
      .split(/[/?#]/);
    return LOCALHOST.test(host) || host.split('.').filter(Boolean).length > 1;
  }

  static website(this: void, control: AbstractControl): ValidationErrors | null {
    const value: unknown = control.value;
    return !value || FormValidators.validateWebsite(String(value)) ? null : { invalidWebsite: true };
  }

  /**
   * Applies validators only while the condition's last value is true. It checks one control again
   * when the condition changes, so each control needs a call of its own.
   */
  static validateWhen(
    this: void,
    condition: Observable<boolean>,
    owner: DestroyRef,
    validators: ValidatorFn | ValidatorFn[] = Validators.required,
  ): ValidatorFn {
    const validate = Array.isArray(validators) ? Validators.compose(validators) : validators;
    let applies = false;
    let checked: AbstractControl | undefined;
    condition.pipe(takeUntilDestroyed(owner)).subscribe((value) => {
      applies = value;
      checked?.updateValueAndValidity();
    });
    return (control) => {
      checked = control;
      return applies ? (validate?.(control) ?? null) : null;
    };
  }

  static requiredArrayItems(this: void, control: AbstractControl): ValidationErrors | null {
    return Array.isArray(control.value) && control.value.length ? null : { requiredArrayItems: true };
  }

  static requiredArrayLength(this: void, minimum: number, maximum: number): ValidatorFn {
    return ({ value }) =>
      Array.isArray(value) && value.length >= minimum && value.length <= maximum
        ? null
        : { requiredArrayLength: true };
  }

  /** E-mail addresses separated by commas, at most `maxLength` of them. */
  static emailCsv(this: void, { maxLength }: { maxLength: number }): ValidatorFn {
    return (control) => {
      const addresses = trimmed(control.value)
        .split(',')
        .map((piece) => piece.trim())
        .filter(Boolean);
      const isValid = addresses.every((value) => !Validators.email({ value } as AbstractControl));
      const errors = {
        ...(isValid ? {} : { invalidEmails: true }),
        ...(addresses.length > maxLength ? { tooManyEmails: true } : {}),
      };
      return Object.keys(errors).length ? errors : null;
    };
  }

  /** Refuses a text of the composer (markdown, or the operations of an older rich text) that is empty. */
  static requireQuillText(this: void, control: AbstractControl): ValidationErrors | null {
    const value: unknown = control.value;
    return typeof value === 'string' && hasContent(value) ? null : { requireQuillText: true };
  }
}

function trimmed(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}

function isVisible(text: string): boolean {
  return text.replace(ZERO_WIDTH_SPACES, '').trim() !== '';
}

function hasContent(text: string): boolean {
  const inserts = operationInserts(text);
  // Markdown can also begin with a bracket, as in "[Notes](https://…)" or "[1]".
  if (!inserts) {
    return isVisible(text) && !/^\[\s*\{/.test(text);
  }
  return (
    inserts.some((insert) => typeof insert === 'object' && insert !== null) ||
    isVisible(inserts.filter((insert) => typeof insert === 'string').join(''))
  );
}

/** The inserts of an older rich text; nothing if the text isn't a list of operations. */
function operationInserts(text: string): unknown[] | undefined {
  if (!text.startsWith('[')) {
    return undefined;
  }
  try {
    const operations = JSON.parse(text) as unknown[];
    return operations.every(isOperation) ? operations.map(({ insert }) => insert) : undefined;
  } catch {
    return undefined;
  }
}

function isOperation(value: unknown): value is { insert?: unknown } {
  return typeof value === 'object' && value !== null;
}
