import type { SelectedCountry, ValidationError } from 'intl-tel-input';

export const INVALID_NUMBER = 'Invalid number';

const MESSAGES: Partial<Record<ValidationError, string>> = {
  INVALID_COUNTRY_CODE: 'Invalid country code',
  TOO_SHORT: 'Too short',
  TOO_LONG: 'Too long',
};

/** The error message for what the library has found. */
export function numberErrorMessage(error: ValidationError | null): string {
  return (error && MESSAGES[error]) ?? INVALID_NUMBER;
}

/**
 * Adds the country code to a number as typed, without knowing the country's rules. The digit that is dialled
 * only within the country is removed, unless numbers there can also begin with it.
 */
export function withCountryCode(text: string, country: SelectedCountry): string {
  const number = text.trim();
  if (!number || number.startsWith('+') || !country) {
    return number;
  }
  const home = /^[01]$/.exec(country.nationalPrefix ?? '')?.[0];
  const rest = home ? number.replace(new RegExp(`^(\\D*)${home}`), '$1') : number;
  return `+${country.dialCode} ${rest.trim()}`;
}
