import intlTelInput from 'intl-tel-input';

import { importAgain } from '@client/core/utils/async/import-again';

let loading: Promise<unknown> | undefined;

/**
 * Loads the rules for telephone numbers. All fields use them as soon as they are there; they are ten times as
 * large as the field.
 */
export function loadNumberRules(): Promise<unknown> {
  if (!loading) {
    // The library loads its rules only once, even after a failure, so it gets them after they have been
    // loaded.
    loading = importAgain(() => import('intl-tel-input/utils')).then((rules) =>
      intlTelInput.attachUtils(() => Promise.resolve(rules)),
    );
    loading.catch(() => (loading = undefined));
  }
  return loading;
}
