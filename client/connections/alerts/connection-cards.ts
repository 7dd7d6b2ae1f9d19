/*
 * Maps each connection event to the call that puts its card into the bottom alerts. An entry
 * splits the id from the event, uses it as the id of the alert and hands the remaining fields to
 * the component as inputs. The fields of an event must therefore be named like the inputs of its
 * card. Importing this map pulls in all four components, which is why it is loaded by a dynamic
 * import.
 */
import { BusEvents } from '@client/core/bus/service-bus';
import { AlertNotificationsService } from '@client/ui-kit/alerts/alert-notifications.service';
import { AlertRank } from '@client/ui-kit/alerts/alert-stack';

import { ExternalConnectionEstablishedNotificationComponent } from './external-connection-established-notification.component';
import { ExternalConnectionInviteDeclinedNotificationComponent } from './external-connection-invite-declined-notification.component';
import { ExternalConnectionInviteNotificationComponent } from './external-connection-invite-notification.component';
import { ExternalConnectionNotificationComponent } from './external-connection-notification.component';

/**
 * Ties the payload to the name of the event, so an entry can't read fields of another one. The
 * result is unknown because callers have no use for it.
 */
type ShowCard<Event extends keyof BusEvents> = (
  alerts: AlertNotificationsService,
  event: BusEvents[Event],
) => unknown;

/** The card for each event. They share a chunk. */
export const connectionCards: { readonly [Event in CardEvent]: ShowCard<Event> } = {
  ShowExternalConnectionInvitationAlert: (alerts, { id, ...inputs }) =>
    alerts.showBottomAlert(id, ExternalConnectionInviteNotificationComponent, inputs),
  ShowExternalConnectionDeclined: (alerts, { id, ...inputs }) =>
    alerts.showBottomAlert(
      id,
      ExternalConnectionInviteDeclinedNotificationComponent,
      inputs,
      undefined,
      AlertRank.News,
    ),
  // The rank depends on the message: a proposed amendment waits for a decision and ranks as a
  // question, while a changed setting, a rejection or changed memberships are news.
  ShowExternalConnectionAlert: (alerts, { id, ...inputs }) =>
    alerts.showBottomAlert(
      id,
      ExternalConnectionNotificationComponent,
      inputs,
      undefined,
      inputs.messageType === 'external-connection-amendment-proposed' ? AlertRank.Question : AlertRank.News,
    ),
  ShowExternalConnectionEstablished: (alerts, { id, ...inputs }) =>
    alerts.showBottomAlert(
      id,
      ExternalConnectionEstablishedNotificationComponent,
      inputs,
      undefined,
      AlertRank.News,
    ),
};

/**
 * A name added here must get an entry in the map above, or that doesn't compile. The list of
 * events in show-connection-cards.ts isn't checked for completeness and has to be extended by
 * hand.
 */
export type CardEvent =
  | 'ShowExternalConnectionInvitationAlert'
  | 'ShowExternalConnectionDeclined'
  | 'ShowExternalConnectionAlert'
  | 'ShowExternalConnectionEstablished';
