import { Provider } from '@angular/core';
import { MATERIAL_ANIMATIONS, MAT_DATE_LOCALE, provideNativeDateAdapter } from '@angular/material/core';

/** What a calendar stands on. Each picker brings it along, so that no page loads it without one. */
export const englishDates: Provider[] = [
  provideNativeDateAdapter(),
  { provide: MAT_DATE_LOCALE, useValue: 'en-US' },
  // While its own animation runs, a calendar's popup doesn't hear Escape. It appears like a menu instead.
  { provide: MATERIAL_ANIMATIONS, useValue: { animationsDisabled: true } },
];

/** A day in words; what is missing shows as today. */
export function formatDate(date: Date | undefined, options: Intl.DateTimeFormatOptions): string {
  return (date ?? new Date()).toLocaleDateString('en-US', options);
}
