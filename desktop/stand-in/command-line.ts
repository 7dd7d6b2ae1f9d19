/** How the runtime was started: its own switches, the app's folder and what the app gets. */
export class CommandLine {
  constructor(readonly values: readonly string[]) {}

  /** The first value that is no switch; the program comes before it. */
  get folder(): string {
    return this.values.slice(1).find((value) => !value.startsWith('-')) ?? '';
  }

  switchValue(name: string): string | undefined {
    const prefix = `--${name}=`;
    return this.values.find((argument) => argument.startsWith(prefix))?.slice(prefix.length);
  }
}
