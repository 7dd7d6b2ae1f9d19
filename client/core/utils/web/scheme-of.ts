/** A colour scheme, 1 to 8, for a name without one; always the same. */
export function schemeOf(name = ''): number {
  let sum = 0;
  for (let index = 0; index < name.length; index++) {
    sum += name.charCodeAt(index);
  }
  return (sum % 8) + 1;
}
