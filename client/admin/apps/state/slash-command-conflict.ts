interface Conflict {
  readonly error: { readonly command: string; readonly conflictingIntegrationName: string };
}

/** Says which app has a command already, from the answer that refused it. */
export const conflictText = ({ error }: Conflict): string =>
  `"${error.command}" is already in use by ${error.conflictingIntegrationName}`;
