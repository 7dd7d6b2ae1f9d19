import type {} from '@client/chat/composer/enclosures/enclosure-kind';
import type {} from '@client/chat/conversation/message/actions/message-actions';
import { Feature, entriesOf } from '@client/core/features/features';
import type {} from '@client/orgs/admin/admin-pages';
import type {} from '@client/shell/shell-places';

import { features } from './features';

const places = new Set(features.flatMap((feature) => Object.keys(feature) as (keyof Feature)[]));

const namesAt = (place: keyof Feature) =>
  entriesOf(features, place).map((entry) =>
    'alias' in entry
      ? entry.alias
      : 'path' in entry
        ? entry.path
        : 'kind' in entry
          ? entry.kind
          : 'id' in entry
            ? entry.id
            : 'name' in entry
              ? entry.name
              : entry.order,
  );

/** The orders are numbers in many different files; this list shows the result in one place. */
it('shows at each place what is meant to stand there, in that order', () => {
  expect(Object.fromEntries([...places].map((place) => [place, namesAt(place)]))).toEqual({
    panels: ['members', 'pinned', 'files', 'threads'],
    conversationCommands: ['Settings'],
    threadCommands: ['Notifications'],
    chatCommands: ['Open Channel Details', 'Create To Do', 'Open in Split View'],
    messageCommands: ['Create To Do'],
    sidePanels: ['todos', 'call-rooms', 'org-library', 'split-channel'],
    addressOrders: [10, 20],
    destinations: ['To Dos', 'All Organizations', 'Teammates', 31, 'Security', 'Audit', 'Connections', 61],
    spaceCommands: ['Settings'],
    trayCommands: ['Requests'],
    statusCommands: ['Your status'],
    notificationCommands: ['Halvio notifications'],
    messageParts: [50, 55, 60, 65, 70],
    enclosures: ['file', 'library-file', 'gif'],
    pages: ['search', 'activity', 'organizations', 'associate-external-connection/:externalConnectionId'],
    fileSearches: [10],
    calls: [10],
    libraryActions: [10],
    chatDrops: [10],
    headerControls: [10],
    trayControls: [5, 10],
    companions: [10],
    accountCommands: ['Account settings'],
    settingsPages: ['details', 'preferences', 'security', 'appearance', 'calls', 'connected-apps'],
    listeners: [10, 20, 21, 30, 40, 50, 60],
    adminPages: [
      'home',
      'users',
      'user-group',
      'security',
      'audit',
      'integrations',
      'integration',
      'external-connections',
      'external-connection',
      'create-connection',
      'announcements',
      'announcement-details',
      'emojis',
    ],
    orgDetails: [10],
  });
});
