import { Provider } from '@angular/core';
import {
  DateAdapter,
  MATERIAL_ANIMATIONS,
  MAT_DATE_LOCALE,
  NativeDateAdapter,
  provideNativeDateAdapter,
} from '@angular/material/core';

/** The two ways to ask for the first day of the week, of which a browser may have only one. */
type LocaleWithWeek = Intl.Locale & {
  readonly weekInfo?: { readonly firstDay: number };
  getWeekInfo?(): { readonly firstDay: number };
};

/** Texts are English for everybody, but weeks begin as they do where the person lives. */
class EnglishDateAdapter extends NativeDateAdapter {
  override getFirstDayOfWeek(): number {
    const locale: LocaleWithWeek = new Intl.Locale(navigator.language);
    const { firstDay = 7 } = locale.getWeekInfo?.() ?? locale.weekInfo ?? {};
    return firstDay % 7;
  }
}

/**
 * What Material's calendars need. Each picker provides it itself, so that pages without one don't load it.
 */
export const englishDates: Provider[] = [
  provideNativeDateAdapter(),
  { provide: DateAdapter, useClass: EnglishDateAdapter },
  { provide: MAT_DATE_LOCALE, useValue: 'en-US' },
  // A calendar's popup doesn't react to Escape during its own animation, so that is off; it appears like a
  // menu instead.
  { provide: MATERIAL_ANIMATIONS, useValue: { animationsDisabled: true } },
];

/** A day in words; today if there is none. */
export function formatDate(date: Date | undefined, options: Intl.DateTimeFormatOptions): string {
  return (date ?? new Date()).toLocaleDateString('en-US', options);
}
