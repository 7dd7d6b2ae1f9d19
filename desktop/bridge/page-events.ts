import type { WebContents } from 'electron';

import type { EventName, EventPayload } from './operations';

export function sendToPage<Name extends EventName>(
  page: WebContents,
  name: Name,
  ...payload: EventPayload<Name>
): void {
  if (!page.isDestroyed()) {
    page.send(name, ...payload);
  }
}
