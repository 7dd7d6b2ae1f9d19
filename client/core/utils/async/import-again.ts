const attempts = new Map<string, number>();

/**
 * Loads a module, also one that could not be loaded before. Browsers remember such a failure until the
 * page is loaded anew, and don't even ask for the module again. `load` is the bare import: what is wanted of the
 * module is picked afterwards.
 */
export async function importAgain<Module>(load: () => Promise<Module>): Promise<Module> {
  try {
    return await load();
  } catch (error) {
    // Under another address they do ask. It stays the same once it has worked, so that there is one module.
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
