/*
 * Binds the HTTP routes for connections to the functions that answer them. They lie below the
 * address of an org, except for two that serve invitations not tied to an org yet. The inline
 * handlers here first get the connection from an access function, which refuses callers without
 * the right, and then pass it on to be read. Changes are left to the functions from life, members,
 * amendments and settings, which do these checks themselves. The needsAttention list is put
 * together here, from the org's connections and the caller's own invitations.
 */
import { FastifyInstance } from 'fastify';

import { needsAttention } from '@common/connections/needs-attention';
import type { ExternalConnectionInNeed } from '@common/protocol/connection-records';

import { hasPermission } from '../accounts/rights';
import { ServiceContext } from '../core/context';
import { Call, Endpoints, endpoints } from '../core/endpoints';
import { found } from '../core/http-error';
import { offset, pageSize } from '../core/paging';
import {
  activeConnection,
  connectionsOf,
  emailOf,
  isInvited,
  ownConnection,
  readableConnection,
  recordFor,
} from './access';
import { activitiesOf } from './activities';
import { amendmentIn, amendmentsOf, openAmendments, reject, retract } from './amendments';
import { findConnections } from './connection';
import { accept, associate, decline, end, invite } from './life';
import { acceptAmendment, externalUsersOf, membershipsOf, proposeMembers, removeMember } from './members';
import { SETTING_FIELDS, changeSetting } from './settings';
import { followVisitors } from './visitors';

/**
 * Handlers read call.params by the names in these paths, so a parameter can't be renamed here
 * alone.
 */
const ONE = '/externalConnections/:connectionId';
/**
 * Without `as const` the template would have the plain type string, and its parameter names would
 * be lost to the compiler.
 */
const AMENDMENT = `${ONE}/amendments/:amendmentId` as const;
const INVITATION = '/externalConnections/unassociated';

/** Connections between orgs: how two of them come together, what they agree on, and who takes part. */
export function connectionRoutes(app: FastifyInstance, context: ServiceContext): void {
  // Registering the routes also adds this extension to the context, so a second call with the same
  // context would add it twice.
  context.peopleExtensions.push(followVisitors(context));
  const on = endpoints(app, context, '/adminapi/v1/orgs/:orgId');

  on.get('/externalConnections', (call) =>
    connectionsOf(call).map((connection) => recordFor(call, connection)),
  );
  // Fastify prefers a fixed segment to a parameter, so needsAttention isn't taken for a
  // connectionId.
  on.get('/externalConnections/needsAttention', connectionsInNeed);
  on.get(ONE, (call) => recordFor(call, readableConnection(call)));

  on.create('/externalConnections', invite);
  on.post(`${ONE}/accept`, accept);
  on.post(`${ONE}/decline`, decline);
  on.delete(ONE, end);
  // Makes one PUT route for each setting. The address ends in the field name, such as
  // allowFileUploads, while changeSetting gets the key, AllowFileUploads.
  for (const setting of Object.keys(SETTING_FIELDS) as (keyof typeof SETTING_FIELDS)[]) {
    on.put(`${ONE}/${SETTING_FIELDS[setting]}`, (call) => changeSetting(call, setting));
  }
  amendmentRoutes(on);
  memberRoutes(on);

  on.get(`${ONE}/activity`, (call) => {
    const { id } = ownConnection(call, 'halvio.external_connection|read');
    return activitiesOf(context, id, { top: pageSize(call.query['top']), skip: offset(call.query['skip']) });
  });
  on.get(`${ONE}/activity/:activityId`, (call) => {
    const { id } = ownConnection(call, 'halvio.external_connection|read');
    // Asking for one id still gives a list. If this connection has no such activity, the first
    // element is undefined, which found turns into an error.
    return found(activitiesOf(context, id, { id: call.params.activityId })[0]);
  });

  // Invitations reach a person, who may be looking at any org.
  const everywhere = endpoints(app, context, '/adminapi/v1');
  everywhere.get(`${INVITATION}/:connectionId`, (call) => recordFor(call, readableConnection(call)));
  everywhere.post(`${INVITATION}/:connectionId/associate`, associate);
}

function amendmentRoutes(on: Endpoints): void {
  const READ = 'halvio.external_connection_amendment|read';
  // The argument is evaluated first, so a caller without the right is refused before any amendment
  // is read.
  on.get(`${ONE}/amendments`, (call) => amendmentsOf(call.context, ownConnection(call, READ).id));
  on.get(AMENDMENT, (call) => amendmentIn(call, ownConnection(call, READ)));
  on.post(`${AMENDMENT}/accept`, acceptAmendment);
  on.post(`${AMENDMENT}/reject`, reject);
  on.post(`${AMENDMENT}/retract`, retract);
}

function memberRoutes(on: Endpoints): void {
  // The people of the other org are nobody's business before both have agreed.
  const READ = 'halvio.external_connection_membership|read';
  on.get(`${ONE}/memberships`, (call) => membershipsOf(call.context, activeConnection(call, READ)));
  on.get(`${ONE}/externalOrgUsers`, (call) => externalUsersOf(call, activeConnection(call, READ)));
  // Answers without adding anybody: the people become members when the other org accepts the
  // amendment.
  on.post(`${ONE}/memberships`, proposeMembers);
  on.delete(`${ONE}/memberships/:membershipId`, removeMember);
}

/** What waits for the caller, in their org or as a person, with the proposals that they can decide about. */
function connectionsInNeed(call: Call): ExternalConnectionInNeed[] {
  const { context, caller } = call;
  const viewer = {
    orgId: caller.orgId,
    email: emailOf(context, caller),
    mayAccept: hasPermission(context, caller.userId, 'halvio.external_connection|accept'),
    mayAcceptAmendments: hasPermission(context, caller.userId, 'halvio.external_connection_amendment|accept'),
  };
  // Invitations without an org are matched by person. Those sent by the caller's own org are left
  // out here, as connectionsOf is there for the org's connections.
  const invitations = findConnections(
    context.db,
    'external_org_id IS NULL AND org_id <> ?',
    caller.orgId,
  ).filter((connection) => isInvited(context, caller, connection));
  return [...connectionsOf(call), ...invitations].flatMap((connection) => {
    const shown = recordFor(call, connection);
    // Proposals are loaded only for somebody who may decide about them. Activities matter only
    // while the connection is Pending, when they show whether the invited org has accepted.
    const amendments = viewer.mayAcceptAmendments ? openAmendments(context, connection.id) : [];
    const isPending = shown.connectionStatus === 'Pending';
    const activities = isPending ? activitiesOf(context, connection.id) : [];
    // An empty list drops the connection from the result. The amendments field is missing, not
    // empty, when there are none.
    return needsAttention(shown, viewer, { amendments, activities })
      ? [{ ...shown, ...(amendments.length > 0 && { amendments }) }]
      : [];
  });
}
