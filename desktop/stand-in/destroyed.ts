/** Makes each use of these members throw, as with objects that Electron has destroyed. */
export function refuseUse<Target extends object>(target: Target, members: readonly (keyof Target)[]): void {
  for (const name of members) {
    Object.defineProperty(target, name, {
      get: () => {
        throw new TypeError('Object has been destroyed');
      },
    });
  }
}
