import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { waitUntil } from '@client/core/utils/async/wait-until';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { AdminPanelRequest } from '@client/orgs/admin/admin-panel-request';

import { mayReadFileAudit } from './may-read-file-audit';
import { AuditViewState } from './state/audit-view-state';

const LONGEST_WAIT_MS = 30_000;

/** Opens the audit on the history of one file, if the person may read it. */
export async function openFileHistory(
  id: string,
  { auditFileName: name = 'Unknown file' }: Readonly<Record<string, string>>,
): Promise<void> {
  const [auth, view, panel] = [inject(AuthFacade), inject(AuditViewState), inject(AdminPanelRequest)];
  const mayRead = mayReadFileAudit();
  await waitUntil(() => auth.permissions() !== undefined, LONGEST_WAIT_MS);
  if (mayRead()) {
    view.showFileHistory({ id, name });
    panel.open(AdminNavAliases.Audit, {});
  }
}
