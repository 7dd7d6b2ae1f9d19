/*
 * Listens on the bus for the connection events and shows a card for each, loading the code of the
 * cards separately. The ids of the cards are gathered in a set that stands for the current
 * session. When the data is reset or the owner is destroyed, those cards are closed and a new set
 * begins, which also stops cards whose code is still loading.
 */
import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import '@client/core/bus/core-bus-events';
import { BusEvents, ServiceBus } from '@client/core/bus/service-bus';
import { loadEarly } from '@client/core/first-screen/load-early';
import { LoggerService } from '@client/core/logging/logger.service';
import { importAgain } from '@client/core/utils/async/import-again';
import '@client/orgs/org/org-bus-events';
import { AlertNotificationsService } from '@client/ui-kit/alerts/alert-notifications.service';

import type { CardEvent } from './connection-cards';

/**
 * The type checks that these names exist, not that none is missing. An event left out here gets no
 * subscription and so no card.
 */
const EVENTS: readonly CardEvent[] = [
  'ShowExternalConnectionInvitationAlert',
  'ShowExternalConnectionDeclined',
  'ShowExternalConnectionAlert',
  'ShowExternalConnectionEstablished',
];

/** Two cards that would say the same of a connection are one. */
const idOf = (event: BusEvents[CardEvent]): string =>
  'messageType' in event ? `${event.messageType}-${event.externalConnectionId}` : event.id;

const loadCards = () => importAgain(() => import('./connection-cards'));

/** Tells in the corner what happens to connections. The cards go with the session to which they belong. */
export function showConnectionCards(): void {
  // Everything is injected up front because the function runs in an injection context only while
  // it is called, not later when events arrive.
  const bus = inject(ServiceBus);
  const alerts = inject(AlertNotificationsService);
  const logger = inject(LoggerService);
  const shell = inject(DestroyRef);
  let shown = new Set<string>();
  // Puts a new set in place instead of clearing the old one, as the identity of the set tells the
  // sessions apart. Ids stay in it even if a card was closed by hand, so closeAlert may get some
  // that are no longer shown.
  const closeAll = () => {
    shown.forEach((id) => alerts.closeAlert(id));
    shown = new Set();
  };

  const show = <Event extends CardEvent>(name: Event) => {
    bus
      .on(name)
      .pipe(takeUntilDestroyed(shell))
      .subscribe((event) => {
        // Remembers the session in which the event came. If ResetData arrives while the import is
        // under way, shown is another set by the time it resolves, and the card of the old session
        // isn't shown.
        const session = shown;
        const id = idOf(event);
        session.add(id);
        loadCards().then(
          ({ connectionCards }) => shown === session && connectionCards[name](alerts, { ...event, id }),
          (error: unknown) => logger.error('Failed to load the cards about connections', error),
        );
      });
  };
  EVENTS.forEach(show);
  loadEarly(loadCards);
  bus.on('ResetData').pipe(takeUntilDestroyed(shell)).subscribe(closeAll);
  shell.onDestroy(closeAll);
}
