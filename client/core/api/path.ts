/** Builds a request path: path`v1/orgs/[org]/spaces/${id}`. Whatever is filled in stays one segment. */
export function path(texts: TemplateStringsArray, ...values: readonly (string | number)[]): string {
  return texts.reduce((built, text, index) => built + encodeURIComponent(values[index - 1] ?? '') + text);
}
