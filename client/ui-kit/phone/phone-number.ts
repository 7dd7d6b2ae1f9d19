import type { SelectedCountry, ValidationError } from 'intl-tel-input';

export const INVALID_NUMBER = 'Invalid number';

const MESSAGES: Partial<Record<ValidationError, string>> = {
  INVALID_COUNTRY_CODE: 'Invalid country code',
  TOO_SHORT: 'Too short',
  TOO_LONG: 'Too long',
};

/** What a person reads about the library's finding. */
export function numberErrorMessage(error: ValidationError | null): string {
  return (error && MESSAGES[error]) ?? INVALID_NUMBER;
}

/**
 * The number as typed, made callable from abroad without any knowledge of the country's numbers.
 * The digit that is dialled only at home goes, unless it may as well begin the number itself.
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
