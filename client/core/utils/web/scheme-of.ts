/** A colour scheme from 1 to 8. The same name always gets the same one. */
export function schemeOf(name = ''): number {
  let sum = 0;
  for (let index = 0; index < name.length; index++) {
    sum += name.charCodeAt(index);
  }
  return (sum % 8) + 1;
}
