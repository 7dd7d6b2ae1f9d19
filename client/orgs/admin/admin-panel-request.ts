import { Service, inject, signal } from '@angular/core';

import { ServiceBus } from '@client/core/bus/service-bus';

import '../org/org-bus-events';
import { AdminPageInputs } from './admin-navigation';
import { AdminNavAliases } from './admin-pages';

/** The page that the admin panel is asked to show. The panel takes each request once, even if it can't follow it. */
@Service()
export class AdminPanelRequest {
  private readonly bus = inject(ServiceBus);
  readonly page = signal<{ alias: AdminNavAliases; inputs?: AdminPageInputs } | undefined>(undefined);

  /** Shows one record, such as a connection, whether the panel is open or not. */
  open(alias: AdminNavAliases, inputs: AdminPageInputs): void {
    this.page.set({ alias, inputs });
    this.bus.publish('OpenAdminPanel');
  }
}
