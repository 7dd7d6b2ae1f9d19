import type { WebContents } from 'electron';

import { EDIT_ROLES } from '@common/desktop/desktop-bridge';

/** Runs an edit command in the page that asks for it. Other commands are ignored. */
export function performRole(page: WebContents, role: string): void {
  const command = EDIT_ROLES.find((name) => name === role);
  if (command) {
    page[command]();
  }
}
