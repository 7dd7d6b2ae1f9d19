/**
 * An enumeration whose texts are its names: `textEnum('On', 'Off')` is `{ On: 'On', Off: 'Off' }`. The type
 * beside it has the same name: `type Switch = TextOf<typeof Switch>`.
 */
/* @__NO_SIDE_EFFECTS__ */
export function textEnum<const Name extends string>(
  ...names: readonly Name[]
): { readonly [Text in Name]: Text } {
  return Object.fromEntries(names.map((name) => [name, name])) as { readonly [Text in Name]: Text };
}

/** The texts of an enumeration as a union. */
export type TextOf<Enumeration> = Enumeration[keyof Enumeration];
