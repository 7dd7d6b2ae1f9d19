import { Injector, ProviderToken, inject } from '@angular/core';

/** The methods that can be called before the code has loaded: those that return a promise. */
type Actions<Target> = {
  readonly [
    Name in keyof Target as Target[Name] extends (...values: never[]) => Promise<unknown> ? Name : never
  ]: Target[Name];
};

/** A service whose code is loaded by the first call of one of its methods. Use it in a field. */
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
