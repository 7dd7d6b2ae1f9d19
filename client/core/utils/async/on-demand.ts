import { Injector, ProviderToken, inject } from '@angular/core';

/** What can be called before the code is there. */
type Actions<Target> = {
  readonly [
    Name in keyof Target as Target[Name] extends (...values: never[]) => Promise<unknown> ? Name : never
  ]: Target[Name];
};

/** A service whose code comes with the first call of one of its methods. For fields. */
export function onDemand<Target extends object>(load: () => Promise<ProviderToken<Target>>): Actions<Target> {
  const injector = inject(Injector);
  const call = async (name: PropertyKey, values: readonly unknown[]) => {
    const service = injector.get(await load()) as Record<
      PropertyKey,
      (...values: readonly unknown[]) => unknown
    >;
    return service[name]?.(...values);
  };
  return new Proxy({} as Actions<Target>, {
    get:
      (_, name) =>
      (...values: unknown[]) =>
        call(name, values),
  });
}
