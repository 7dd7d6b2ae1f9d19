/** The command line: the runtime's own switches, the app's folder, and the arguments for the app. */
export class CommandLine {
  constructor(readonly values: readonly string[]) {}

  /** The first value after the program that isn't a switch. */
  get folder(): string {
    return this.values.slice(1).find((value) => !value.startsWith('-')) ?? '';
  }

  switchValue(name: string): string | undefined {
    const prefix = `--${name}=`;
    return this.values.find((argument) => argument.startsWith(prefix))?.slice(prefix.length);
  }
}
