import intlTelInput from 'intl-tel-input';

import { numberErrorMessage, withCountryCode } from './phone-number';

const country = (code: string) => intlTelInput.getAllCountries().find(({ iso2 }) => iso2 === code) ?? null;

describe('a phone number without the rules of its country', () => {
  it.each([
    ['415 555 0100', 'us', '+1 415 555 0100'],
    ['1 415 555 0100', 'us', '+1 415 555 0100'],
    ['020 7946 0958', 'gb', '+44 20 7946 0958'],
    ['(020) 7946 0958', 'gb', '+44 (20) 7946 0958'],
    // A zero belongs to Italian numbers, and an eight may begin a Russian one.
    ['06 1234 5678', 'it', '+39 06 1234 5678'],
    ['812 123 45 67', 'ru', '+7 812 123 45 67'],
    [' +44 20 7946 0958 ', 'us', '+44 20 7946 0958'],
    ['555 0100', '', '555 0100'],
    ['  ', 'us', ''],
  ])('%s in "%s" becomes %s', (text, code, number) => {
    expect(withCountryCode(text, country(code))).toBe(number);
  });
});

it('has a message for every finding', () => {
  const findings = [...Object.values(intlTelInput.VALIDATION_ERROR), null];
  expect(findings.map(numberErrorMessage)).toEqual([
    'Invalid number',
    'Invalid country code',
    'Too short',
    'Too long',
    'Invalid number',
    'Invalid number',
    'Invalid number',
  ]);
});
