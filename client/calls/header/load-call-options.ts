import { importAgain } from '@client/core/utils/async/import-again';

/** The tray and the header of the call's conversation both show it. */
export const loadCallOptions = () =>
  importAgain(() => import('./call-options.component')).then((m) => m.CallOptionsComponent);
