/*
 * Loads the dock on demand, apart from the code that asks for it.
 */
import { importAgain } from '@client/core/utils/async/import-again';

export const loadCallDock = () =>
  importAgain(() => import('./call-dock.component')).then((m) => m.CallDockComponent);
