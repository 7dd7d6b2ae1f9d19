import { Provider } from '@angular/core';
import { MATERIAL_ANIMATIONS, MAT_DATE_LOCALE, provideNativeDateAdapter } from '@angular/material/core';

/**
 * What Material's calendars need. Each picker provides it itself, so that pages without one don't load it.
 */
export const englishDates: Provider[] = [
  provideNativeDateAdapter(),
  { provide: MAT_DATE_LOCALE, useValue: 'en-US' },
  // A calendar's popup doesn't react to Escape during its own animation, so that is off; it appears like a
  // menu instead.
  { provide: MATERIAL_ANIMATIONS, useValue: { animationsDisabled: true } },
];

/** A day in words; today if there is none. */
export function formatDate(date: Date | undefined, options: Intl.DateTimeFormatOptions): string {
  return (date ?? new Date()).toLocaleDateString('en-US', options);
}
