/*
 * Takes a connection between two orgs through its states. An invitation starts as Pending without
 * an invited org, is tied to one by associate, and becomes Active once both orgs have accepted, or
 * ends as Declined or Inactive. Each step after the invitation loads the connection through an
 * access function, refuses if the state doesn't fit, stores the change, and then logs and
 * announces it. The status stays Pending between the two acceptances, so accept asks the
 * activities whose turn it is. Logs and events get the connection that changeConnection returns,
 * not the one loaded before.
 */
import { randomUUID } from 'node:crypto';

import type { ExternalConnectionSettings } from '@common/protocol/connection-records';

import { mailInvitation } from '../accounts/connection-invitations';
import { requirePermission } from '../accounts/rights';
import { reaches } from '../accounts/sessions/reach';
import { nextTime } from '../chat/clock';
import { Call } from '../core/endpoints';
import {
  isEmail,
  isFlag,
  isName,
  isOneOf,
  isText,
  readFields,
  required,
  requiredField,
} from '../core/fields';
import { badRequest, forbidden } from '../core/http-error';
import { userById } from '../people/users';
import { isInvited, outOfOrder, ownConnection, readableConnection } from './access';
import { log, tellInvited, tellOrgs } from './announcements';
import { Connection, changeConnection, insertConnection } from './connection';
import { hasAccepted } from './activities';
import { followConnections } from './visitors';

/**
 * Used in two ways: as the checks for a request body, and through its keys as the list of settings
 * that accept compares with the stored ones.
 */
const SETTINGS = {
  allowDirectMessages: isFlag,
  allowFileUploads: isFlag,
  allowNicknames: isFlag,
  groupsThatCanJoin: isOneOf('Everyone', 'SpecificUsers'),
};

/**
 * Insists on all four settings, so neither an invitation nor an acceptance can leave one open to
 * interpretation.
 */
function settingsIn(body: unknown): ExternalConnectionSettings {
  const fields = readFields(body, SETTINGS);
  return {
    allowDirectMessages: required(fields.allowDirectMessages, 'allowDirectMessages'),
    allowFileUploads: required(fields.allowFileUploads, 'allowFileUploads'),
    allowNicknames: required(fields.allowNicknames, 'allowNicknames'),
    groupsThatCanJoin: required(fields.groupsThatCanJoin, 'groupsThatCanJoin'),
  };
}

/** Invites somebody of another org by mail. */
export function invite(call: Call): string {
  const { context, caller, body } = call;
  requirePermission(context, caller, 'halvio.external_connection|create');
  const fields = readFields(body, {
    recipientEmail: isEmail,
    recipientOrgName: isName,
    reasonForConnection: isText,
    discoveryRedirectUrl: isText,
  });
  // The mail goes to a person, and which org they will choose isn't known yet, so invitedId stays
  // null until associate sets it. recipientOrgName is merely what the inviter has typed and isn't
  // compared with any org here.
  const connection: Connection = {
    id: randomUUID(),
    hostId: caller.orgId,
    invitedId: null,
    initiatedBy: caller.userId,
    details: {
      ...settingsIn(body),
      recipientEmail: required(fields.recipientEmail, 'recipientEmail').trim(),
      recipientOrgName: required(fields.recipientOrgName, 'recipientOrgName').trim(),
      reasonForConnection: fields.reasonForConnection ?? '',
      createdDateTime: nextTime(),
      connectionStatus: 'Pending',
    },
  };
  insertConnection(context.db, connection);
  mailInvitation(context, connection.id, required(fields.discoveryRedirectUrl, 'discoveryRedirectUrl'));
  log(call, connection, caller, { activity: 'Initiate' });
  const event = {
    type: 'ExternalConnectionCreated',
    externalConnectionId: connection.id,
    principalOrgId: caller.orgId,
    org: { id: caller.orgId },
    recipientEmail: connection.details.recipientEmail,
  } as const;
  tellOrgs(call, connection, event);
  tellInvited(call, connection, event);
  return connection.id;
}

/** Ties an invitation to one of the orgs of the person whom it went to. Their role there doesn't matter. */
export function associate(call: Call<'connectionId'>): void {
  const { context, caller, body } = call;
  const connection = readableConnection(call);
  // isInvited says no without a reason. The connection gives it: with an org chosen or a status
  // other than Pending the invitation is used up, otherwise the caller is the wrong person.
  if (!isInvited(context, caller, connection)) {
    throw connection.invitedId || connection.details.connectionStatus !== 'Pending'
      ? outOfOrder('This invitation has been answered already.')
      : forbidden('Only the person who was invited can choose the organization.');
  }
  const orgId = requiredField(body, 'externalOrgId', isText);
  if (orgId === connection.hostId) {
    throw badRequest('An organization can’t be connected with itself.');
  }
  // Looks for the same person's own account in the chosen org. An account with a home_user_id is
  // there only as a visitor from elsewhere and mustn't speak for that org.
  const account = context.db.get<{ id: string }>(
    `SELECT id FROM users
     WHERE org_id = ? AND person_id = ? AND home_user_id IS NULL AND removed_at IS NULL AND is_registered`,
    orgId,
    caller.personId,
  );
  if (!account) {
    throw forbidden('You do not belong to this organization.');
  }
  if (!reaches(context, caller, orgId)) {
    throw forbidden('Please log in to this organization first.');
  }
  if (userById(context, account.id)?.isGuestUser) {
    throw forbidden('You are a guest of this organization, so you can’t connect it with others.');
  }
  // The status stays Pending. Setting invitedId is what lets accept and decline get past
  // requirePending.
  const associated = changeConnection(context.db, connection, { invitedId: orgId });
  // The actor is the account in the chosen org, since the caller may be signed in to a different
  // one.
  log(call, associated, { userId: account.id, orgId }, { activity: 'Associate' });
  const event = {
    type: 'ExternalConnectionAssociated',
    externalConnectionId: connection.id,
    principalOrgId: orgId,
    recipientName: userById(context, account.id)?.fullName,
  } as const;
  tellOrgs(call, associated, event);
  tellInvited(call, associated, event);
}

/** The invited org accepts first and may leave less open than the host offers. Then the host accepts just that. */
export function accept(call: Call<'connectionId'>): void {
  const { context, caller, body } = call;
  const connection = ownConnection(call, 'halvio.external_connection|accept');
  const { details, hostId } = connection;
  requirePending(connection);
  const settings = settingsIn(body);
  const isHost = caller.orgId === hostId;
  const isAccepted = hasAccepted(context.db, connection);
  // Only two combinations pass: the invited org while nobody has accepted (false, false), and the
  // host after that (true, true). A host that comes first or an invited org that comes twice has
  // one true and one false.
  if (isHost !== isAccepted) {
    throw outOfOrder(
      isHost ? 'The other organization has to accept first.' : 'Your organization has accepted already.',
    );
  }
  // Puts flags and groupsThatCanJoin on one scale: true and 'Everyone' are open, false and
  // 'SpecificUsers' closed.
  const isOn = (value: unknown) => value === true || value === 'Everyone';
  const names = Object.keys(SETTINGS) as (keyof ExternalConnectionSettings)[];
  // The host has to send back exactly what is stored. If the invited org has turned file uploads
  // off while the host's page still shows them on, the host is refused instead of activating
  // something it hasn't seen.
  if (isHost && names.some((name) => settings[name] !== details[name])) {
    throw outOfOrder('The settings have changed meanwhile. Please review them again.');
  }
  // Offered true and answered false passes, offered false and answered true doesn't. This concerns
  // the invited org alone, as the host's settings equal the stored ones by now.
  if (names.some((name) => isOn(settings[name]) && !isOn(details[name]))) {
    throw badRequest('Only the other organization can allow more than it has offered.');
  }
  // Spreading false adds nothing, so the first acceptance stores the narrowed settings and leaves
  // the connection Pending.
  const accepted = changeConnection(context.db, connection, {
    ...settings,
    ...(isHost && { connectionStatus: 'Active' }),
  });
  log(call, accepted, caller, { activity: 'Accept' });
  tell(call, accepted, 'ExternalConnectionAccepted');
  if (isHost) {
    followConnections(call, hostId);
  }
}

/**
 * Needs an invitation that is tied to an org already. Before that, only end can take it back.
 */
export function decline(call: Call<'connectionId'>): void {
  const connection = ownConnection(call, 'halvio.external_connection|decline');
  requirePending(connection);
  const declined = changeConnection(call.context.db, connection, { connectionStatus: 'Declined' });
  log(call, declined, call.caller, { activity: 'Decline' });
  tell(call, declined, 'ExternalConnectionDeclined');
}

/** Ends a connection, or takes an invitation back. Either org can do that. */
export function end(call: Call<'connectionId'>): void {
  const { context, caller } = call;
  const connection = ownConnection(call, 'halvio.external_connection|delete');
  const { connectionStatus } = connection.details;
  if (connectionStatus !== 'Active' && connectionStatus !== 'Pending') {
    throw outOfOrder('This connection has ended already.');
  }
  const ended = changeConnection(context.db, connection, { connectionStatus: 'Inactive' });
  log(call, ended, caller, { activity: 'Terminate' });
  tell(call, ended, 'ExternalConnectionTerminated');
  // Gets the host's id and not the connection, so the new status has to be stored before.
  followConnections(call, ended.hostId);
}

/**
 * The status comes first: an invitation taken back before anybody chose an org counts as answered,
 * not as waiting for a choice.
 */
function requirePending({ invitedId, details }: Connection): void {
  if (details.connectionStatus !== 'Pending') {
    throw outOfOrder('This invitation has been answered already.');
  }
  if (!invitedId) {
    throw outOfOrder('Nobody has chosen the organization for this invitation yet.');
  }
}

/**
 * Without an invited org there is no second org to tell, so the invited person is told instead.
 * Only end can lead to that, because accept and decline go through requirePending.
 */
function tell(
  call: Call,
  connection: Connection,
  type: 'ExternalConnectionAccepted' | 'ExternalConnectionDeclined' | 'ExternalConnectionTerminated',
): void {
  const event = { type, externalConnectionId: connection.id, principalOrgId: call.caller.orgId };
  tellOrgs(call, connection, event);
  if (!connection.invitedId) {
    tellInvited(call, connection, event);
  }
}
