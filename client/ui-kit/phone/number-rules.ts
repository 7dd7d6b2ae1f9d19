import intlTelInput from 'intl-tel-input';

import { importAgain } from '@client/core/utils/async/import-again';

let loading: Promise<unknown> | undefined;

/** Every field judges and formats by these rules once they are there. They are ten times its size. */
export function loadNumberRules(): Promise<unknown> {
  if (!loading) {
    // The library would never ask a second time, so it only gets what has arrived.
    loading = importAgain(() => import('intl-tel-input/utils')).then((rules) =>
      intlTelInput.attachUtils(() => Promise.resolve(rules)),
    );
    loading.catch(() => (loading = undefined));
  }
  return loading;
}
