export interface MenuEntry {
  readonly label?: string;
  readonly type?: string;
  readonly checked?: boolean;
  readonly accelerator?: string;
  readonly click?: () => void;
  readonly submenu?: readonly MenuEntry[];
}

/** A menu of the app or of its tray icon. */
export class Menu {
  static buildFromTemplate = (entries: readonly MenuEntry[]) => new Menu(entries);

  private constructor(readonly entries: readonly MenuEntry[]) {}

  /** Chooses an entry by the labels on the way to it. */
  choose(...labels: readonly string[]): void {
    let entries: readonly MenuEntry[] | undefined = this.entries;
    let entry: MenuEntry | undefined;
    for (const label of labels) {
      entry = entries?.find((candidate) => candidate.label === label);
      entries = entry?.submenu;
    }
    entry?.click?.();
  }
}
