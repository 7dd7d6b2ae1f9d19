export const STORAGE_PREFIX = 'halvio-embed:';

/** Keeps the client's values in the storage of the site. Without storage the embed works until the next visit. */
function withStorage<Result>(use: (storage: Storage) => Result): Result | undefined {
  try {
    return use(localStorage);
  } catch (error) {
    console.warn('[HalvioEmbed] Storage not available:', error);
    return undefined;
  }
}

const keysIn = (storage: Storage) => Object.keys(storage).filter((key) => key.startsWith(STORAGE_PREFIX));

/** All values by the client's own keys. */
export const readStorage = (): Record<string, string> =>
  withStorage((storage) =>
    Object.fromEntries(
      keysIn(storage).map((key) => [key.slice(STORAGE_PREFIX.length), storage.getItem(key) ?? '']),
    ),
  ) ?? {};

export const writeStorage = (key: string, value: string): void =>
  withStorage((storage) => storage.setItem(STORAGE_PREFIX + key, value));

export const removeFromStorage = (key: string): void =>
  withStorage((storage) => storage.removeItem(STORAGE_PREFIX + key));

export const clearStorage = (): void =>
  withStorage((storage) => keysIn(storage).forEach((key) => storage.removeItem(key)));
