import { InputModalityDetector } from '@angular/cdk/a11y';
import { DOCUMENT, EnvironmentProviders, inject, provideEnvironmentInitializer } from '@angular/core';

/**
 * Tells the style sheet whether somebody uses the keyboard or a pointer. The browser can't: after typing in a
 * text field, it takes a menu that a click has opened for one opened by key, and would frame its first row.
 */
export function provideInputMode(): EnvironmentProviders {
  return provideEnvironmentInitializer(() => {
    const { dataset } = inject(DOCUMENT).documentElement;
    inject(InputModalityDetector).modalityChanged.subscribe((mode) => (dataset['input'] = mode ?? ''));
  });
}
