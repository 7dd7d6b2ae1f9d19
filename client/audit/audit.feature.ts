import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import '@client/orgs/org/org-bus-events';
import '@client/shell/shell-places';
import { Audit_Fill } from '@client/ui-kit/icons';
import { Permission } from '@common/protocol/permission';

import { mayReadFileAudit } from './may-read-file-audit';
import { openFileHistory } from './open-file-history';
import { AuditViewState } from './state/audit-view-state';

const mayReadAudit = () =>
  inject(AuthFacade).hasPermission(Permission.ReadEventLog)() || mayReadFileAudit()();

/** What has happened in an org: who has signed in, and what people did with files. */
export const audit: Feature = {
  listeners: [{ order: 40, start: () => inject(AuditViewState).reset() }],
  addressOrders: [{ order: 20, parameter: 'auditFileId', details: ['auditFileName'], run: openFileHistory }],
  destinations: [
    {
      order: 40,
      name: 'Audit',
      icon: Audit_Fill,
      description: 'Go to Audit page',
      isShown: mayReadAudit,
      run: () => inject(ServiceBus).publish('OpenAudit'),
    },
  ],
  adminPages: [
    {
      order: 40,
      alias: AdminNavAliases.Audit,
      isShown: mayReadAudit,
      link: { name: 'Audit', icon: Audit_Fill },
      load: () => importAgain(() => import('./org-audit.component')).then((m) => m.OrgAuditComponent),
    },
  ],
};
