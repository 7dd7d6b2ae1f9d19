import { InputModalityDetector } from '@angular/cdk/a11y';
import { DOCUMENT, EnvironmentProviders, inject, provideEnvironmentInitializer } from '@angular/core';

/**
 * Tells the style sheet whether somebody uses the keyboard or a pointer. Whenever the focus was in a text field,
 * the browser takes a menu that a click opened for one that the keyboard opened, and would frame its first row.
 */
export function provideInputMode(): EnvironmentProviders {
  return provideEnvironmentInitializer(() => {
    const { dataset } = inject(DOCUMENT).documentElement;
    inject(InputModalityDetector).modalityChanged.subscribe((mode) => (dataset['input'] = mode ?? ''));
  });
}
