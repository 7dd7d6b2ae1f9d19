import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ServiceBus } from '@client/core/bus/service-bus';
import { importAgain } from '@client/core/utils/async/import-again';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { AdminPanelRequest } from '@client/orgs/admin/admin-panel-request';
import '@client/orgs/org/org-bus-events';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

const PAGES = {
  OpenAdminPanel: undefined,
  OpenOrgDetails: AdminNavAliases.Home,
  OpenTeammates: AdminNavAliases.Users,
  OpenSecurity: AdminNavAliases.Security,
  OpenAudit: AdminNavAliases.Audit,
  OpenConnections: AdminNavAliases.ExternalConnections,
} as const;

const loadPanel = () =>
  importAgain(() => import('./admin-panel.component')).then((m) => m.AdminPanelComponent);

/** Opens the panel when the bus asks for it or for one of its pages. */
export function openAdminPanelOnRequest(): void {
  const bus = inject(ServiceBus);
  const loaded = inject(LoadedDialogs);
  const request = inject(AdminPanelRequest);
  const untilDestroyed = takeUntilDestroyed(inject(DestroyRef));

  for (const [event, alias] of Object.entries(PAGES)) {
    bus
      .on(event as keyof typeof PAGES)
      .pipe(untilDestroyed)
      .subscribe(() => {
        const page = alias ? { alias } : request.page();
        // Drops the request: the panel may never come, and its next opening is for another page.
        request.page.set(undefined);
        loaded.open(loadPanel, (panel, dialogs) => {
          request.page.set(page);
          void dialogs.openSheet(panel, { ariaLabel: 'Organization' });
        });
      });
  }
}
