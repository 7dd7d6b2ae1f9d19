import type { WebContents } from 'electron';

const EDIT_COMMANDS = ['undo', 'redo', 'cut', 'copy', 'paste', 'selectAll'] as const;

/** Runs an edit command in the page that asks for it; nothing else can be asked for this way. */
export function performRole(page: WebContents, role: string): void {
  const command = EDIT_COMMANDS.find((name) => name === role);
  if (command) {
    page[command]();
  }
}
