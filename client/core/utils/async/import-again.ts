const attempts = new Map<string, number>();

/**
 * Loads a module, even if that has failed before. Browsers remember the failure until the page is reloaded
 * and don't ask for the module again. `load` must be the bare import; pick what you need from its result.
 */
export async function importAgain<Module>(load: () => Promise<Module>): Promise<Module> {
  try {
    return await load();
  } catch (error) {
    // Browsers ask again under another address. The one that has worked is kept, so that the module exists
    // only once.
    const address = /module: (\S+)$/.exec(String(error))?.[1];
    if (!address) {
      throw error;
    }
    const attempt = attempts.get(address) ?? 1;
    return (import(/* @vite-ignore */ `${address}?attempt=${attempt}`) as Promise<Module>).catch(
      (failure: unknown) => {
        attempts.set(address, attempt + 1);
        throw failure;
      },
    );
  }
}
