/*
 * Changes the settings of an active connection by the rule that one org can close something alone,
 * while opening takes both. changeSetting works out whether to do nothing, apply, propose, or
 * accept what the other org has proposed; acceptAmendment in the members module joins in at
 * applyProposal. Both ways end in applySettings, which stores the values, logs them and tells the
 * orgs. Only then does it bring the visitors up to date and tell people what they may see of each
 * other, because showPeople reads the host's users as they are by then.
 */
import type {
  ExternalConnectionAmendment,
  ExternalConnectionSettings,
  ExternalConnectionSettingsChange,
} from '@common/protocol/connection-records';

import { requirePermission } from '../accounts/rights';
import { Call } from '../core/endpoints';
import { badRequest } from '../core/http-error';
import { Work, tellUsers } from '../core/work';
import { usersOfOrg, userUpdated } from '../people/users';
import { activeConnection } from './access';
import { decide, openAmendments, propose, withdraw } from './amendments';
import { Actor, log, tellOrgs } from './announcements';
import { Connection, changeConnection } from './connection';
import { introduce } from './sight';
import { followConnections } from './visitors';

/** Each setting has an address of its own, below that of the connection. */
export const SETTING_FIELDS = {
  AllowDirectMessages: 'allowDirectMessages',
  AllowFileUploads: 'allowFileUploads',
  AllowNicknames: 'allowNicknames',
  GroupsThatCanJoin: 'groupsThatCanJoin',
} as const satisfies Record<ExternalConnectionSettingsChange['setting'], keyof ExternalConnectionSettings>;

/**
 * Sets what the body holds, a bare JSON value: at once if it closes something, else when the other org agrees, which it
 * does if it has proposed the same. Closing also takes back the org's own proposal to open it.
 */
export function changeSetting(
  call: Call<'connectionId'>,
  setting: ExternalConnectionSettingsChange['setting'],
): void {
  const connection = activeConnection(call, 'halvio.external_connection|update');
  const newValue = newValueOf(setting, call.body);
  // No setting shares its values with another kind, so the value alone tells closing from opening.
  const isClosed = newValue === 'False' || newValue === 'SpecificUsers';
  // Holds proposals of both orgs; who made them is looked at below.
  const proposals = openAmendments(call.context, connection.id).filter(
    ({ amendmentData: data }) =>
      data.type === 'ChangeSettingsAmendmentData' && data.changes.some((one) => one.setting === setting),
  );
  // Has to come before the comparison with the present value. If nicknames are off and the org has
  // proposed to allow them, sending false changes no setting but must still withdraw the proposal.
  if (isClosed) {
    proposals
      .filter(({ proposedByOrgId }) => proposedByOrgId === call.caller.orgId)
      .forEach((proposal) => withdraw(call, connection, proposal));
  }
  if (textOf(connection.details[SETTING_FIELDS[setting]]) === newValue) {
    return;
  }
  const change = { setting, newValue };
  if (isClosed) {
    applySettings(call, connection, [change], { by: call.caller });
    return;
  }
  // Without a proposal, one is made. One from the other org is accepted, as both now want the
  // same. The org's own just goes on waiting, so asking twice doesn't make a second.
  const [proposal] = proposals;
  if (!proposal) {
    requirePermission(call.context, call.caller, 'halvio.external_connection_amendment|create');
    propose(call, connection, { type: 'ChangeSettingsAmendmentData', changes: [change] });
  } else if (proposal.proposedByOrgId !== call.caller.orgId) {
    // decide expects the amendment's id among the parameters, but the address of a setting doesn't
    // have one.
    const params = { ...call.params, amendmentId: proposal.id };
    decide({ ...call, params }, 'halvio.external_connection_amendment|accept', 'Accepted');
    applyProposal(call, connection, proposal, [change]);
  }
}

/** Makes settings true that the other org has proposed. */
export function applyProposal(
  call: Call,
  connection: Connection,
  { id: amendmentId, proposedByUserId: userId, proposedByOrgId: orgId }: ExternalConnectionAmendment,
  changes: readonly ExternalConnectionSettingsChange[],
): void {
  // The change counts as the proposer's, while the event names the org that has agreed to it.
  const principalOrgId = call.caller.orgId;
  applySettings(call, connection, changes, { by: { userId, orgId }, amendmentId, principalOrgId });
  log(call, connection, call.caller, { activity: 'AmendmentApproved', amendmentId });
}

/**
 * Puts a stored value into the form used by changes: true becomes 'True', and 'Everyone' stays as
 * it is.
 */
const textOf = (value: boolean | string) => (typeof value === 'string' ? value : value ? 'True' : 'False');

/**
 * Takes real booleans for the three flags and one of two strings for GroupsThatCanJoin. The string
 * 'True' is refused, though that is how the result spells it.
 */
function newValueOf(
  setting: ExternalConnectionSettingsChange['setting'],
  value: unknown,
): ExternalConnectionSettingsChange['newValue'] {
  if (setting === 'GroupsThatCanJoin' && (value === 'Everyone' || value === 'SpecificUsers')) {
    return value;
  }
  if (setting !== 'GroupsThatCanJoin' && typeof value === 'boolean') {
    return value ? 'True' : 'False';
  }
  throw badRequest('The body has to be the new value.');
}

interface Origin {
  /** Who has wanted the change. */
  readonly by: Actor;
  /**
   * Present if the change comes from a proposal; it then ends up in the log and the event.
   */
  readonly amendmentId?: string;
  /** The org that has made it happen, if that is another one. */
  readonly principalOrgId?: string;
}

function applySettings(
  work: Work,
  connection: Connection,
  changes: readonly ExternalConnectionSettingsChange[],
  { by, amendmentId, principalOrgId = by.orgId }: Origin,
): void {
  // Turns changes back into stored fields: AllowNicknames with 'False' becomes allowNicknames:
  // false.
  const settings = changes.map(({ setting, newValue }) => [
    SETTING_FIELDS[setting],
    setting === 'GroupsThatCanJoin' ? newValue : newValue === 'True',
  ]);
  const changed = changeConnection(work.context.db, connection, Object.fromEntries(settings));
  log(work, changed, by, { activity: 'SettingsChanged', amendmentId, activityData: { changes } });
  tellOrgs(work, changed, {
    type: 'ExternalConnectionUpdated',
    externalConnectionId: changed.id,
    principalOrgId,
    ...(amendmentId && { externalConnectionAmendmentId: amendmentId }),
  });
  // Among the settings, only this one decides who takes part.
  if (changes.some(({ setting }) => setting === 'GroupsThatCanJoin')) {
    followConnections(work, changed.hostId);
  }
  showPeople(work, changed, new Set(changes.map(({ setting }) => setting)));
}

/** Tells visitors and the host's people that they may know more of each other now, or less. */
function showPeople(
  work: Work,
  { id, hostId }: Connection,
  changed: ReadonlySet<ExternalConnectionSettingsChange['setting']>,
): void {
  const users = usersOfOrg(work.context, hostId);
  // The host org may have visitors through other connections too; they count as ordinary users
  // here.
  const visitors = users.filter((user) =>
    user.connectedUserAssociations?.some((one) => one.externalConnectionId === id),
  );
  const visitorIds = visitors.map((user) => user.id);
  if (changed.has('AllowDirectMessages')) {
    introduce(
      work,
      visitorIds,
      users.map((user) => user.id),
    );
  }
  // Visitors are announced to the whole host org, but its people only to these visitors. Users
  // without a nickname are skipped, as nothing about them changes.
  if (changed.has('AllowNicknames')) {
    visitors.forEach((user) => work.publish({ orgId: hostId }, userUpdated(user)));
    users
      .filter(({ nickname }) => nickname)
      .forEach((user) => tellUsers(work, visitorIds, userUpdated(user)));
  }
}
