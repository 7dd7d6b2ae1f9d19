import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { Feature } from '@client/core/features/features';
import { loadEarly } from '@client/core/first-screen/load-early';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { importAgain } from '@client/core/utils/async/import-again';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import '@client/orgs/org/org-bus-events';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import '@client/shell/shell-places';
import { ExternalConnection_Fill } from '@client/ui-kit/icons';
import { Permission } from '@common/protocol/permission';

import { showConnectionCards } from './alerts/show-connection-cards';
import { connectionDestinations } from './connection-destinations';

const flags = [FeatureFlag.EnableConnectedHalvio];
const mayCreate = () => inject(AuthFacade).hasPermission(Permission.CreateExternalConnection)();
const mayRead = () => inject(AuthFacade).hasPermission(Permission.ReadExternalConnection)();

const loadPending = () =>
  importAgain(() => import('./pending/pending-connections.component')).then(
    (m) => m.PendingConnectionsComponent,
  );

/** Connections, by which two organizations work together and agree on what their people may do. */
export const connections: Feature = {
  listeners: [
    {
      order: 30,
      flags,
      start: () => {
        showConnectionCards();
        loadEarly(loadPending);
      },
    },
  ],
  pages: [
    {
      order: 90,
      path: 'associate-external-connection/:externalConnectionId',
      title: 'External Connection Invitation',
      load: () =>
        importAgain(() => import('./invitation/external-connection-association.component')).then(
          (m) => m.ExternalConnectionAssociationComponent,
        ),
    },
  ],
  trayControls: [
    {
      order: 5,
      flags,
      isShown: () => inject(OrgsFacade).connectionsNeedingAttention().length > 0,
      load: loadPending,
    },
  ],
  destinations: [
    {
      order: 60,
      flags,
      name: 'Connections',
      icon: ExternalConnection_Fill,
      description: 'Go to Connections page',
      isShown: mayCreate,
      run: () => inject(ServiceBus).publish('OpenConnections'),
    },
    { order: 61, flags, isShown: mayCreate, list: connectionDestinations },
  ],
  adminPages: [
    {
      order: 60,
      flags,
      alias: AdminNavAliases.ExternalConnections,
      isShown: mayCreate,
      link: { name: 'Connections', icon: ExternalConnection_Fill },
      load: () =>
        importAgain(() => import('./list/external-connections.component')).then(
          (m) => m.ExternalConnectionsComponent,
        ),
    },
    {
      order: 61,
      flags,
      alias: AdminNavAliases.ExternalConnection,
      isShown: mayRead,
      load: () =>
        importAgain(() => import('./page/external-connection.component')).then(
          (m) => m.ExternalConnectionComponent,
        ),
    },
    {
      order: 62,
      flags,
      alias: AdminNavAliases.CreateExternalConnection,
      isShown: mayCreate,
      load: () =>
        importAgain(() => import('./creation/create-external-connection.component')).then(
          (m) => m.CreateExternalConnectionComponent,
        ),
    },
  ],
};
