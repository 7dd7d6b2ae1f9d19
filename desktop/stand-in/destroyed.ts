/** From now on each use of these members fails, as it does with what Electron has destroyed. */
export function refuseUse<Target extends object>(target: Target, members: readonly (keyof Target)[]): void {
  for (const name of members) {
    Object.defineProperty(target, name, {
      get: () => {
        throw new TypeError('Object has been destroyed');
      },
    });
  }
}
