import { Subject } from 'rxjs';

const attempts = new Map<string, number>();

const failures = new Subject<void>();

/** Tells each time when code couldn't be had: without a connection, or because the site has a newer client by now. */
export const failedImports = failures.asObservable();

/** Modules that came only under another address, by the text of their import, which names the built file. */
const replacements = new Map<string, Promise<unknown>>();

/**
 * Loads a module, even if that has failed before. Some browsers remember the failure until the page is reloaded
 * and don't ask for the module again. `load` must be the bare import; pick what you need from its result.
 */
export async function importAgain<Module>(load: () => Promise<Module>): Promise<Module> {
  // Other browsers do ask again. The module would then exist twice, which the editor, for one, refuses.
  const replacement = replacements.get(String(load));
  if (replacement) {
    return replacement as Promise<Module>;
  }
  try {
    return await load();
  } catch (error) {
    const address = /module: (\S+)$/.exec(String(error))?.[1];
    if (!address) {
      failures.next();
      throw error;
    }
    const attempt = attempts.get(address) ?? 1;
    const again = import(/* @vite-ignore */ `${address}?attempt=${attempt}`) as Promise<Module>;
    return again.then(
      (module) => {
        replacements.set(String(load), again);
        return module;
      },
      (failure: unknown) => {
        attempts.set(address, attempt + 1);
        failures.next();
        throw failure;
      },
    );
  }
}
