/** Shows key combinations the way the system's own menus do. */
export class KeyboardShortcutUtils {
  /** The text for an accelerator such as "CmdOrCtrl+Shift+Z". */
  static formatKeyboardShortcut(accelerator: string | undefined, isMac: boolean): string {
    const shown: Readonly<Record<string, string>> = {
      cmdorctrl: isMac ? '⌘' : 'Ctrl',
      alt: isMac ? '⌥' : 'Alt',
      shift: '⇧',
      plus: '+',
    };
    return (accelerator?.split('+') ?? [])
      .map((key) => shown[key.toLowerCase()] ?? key)
      .join(isMac ? '' : '+');
  }
}
