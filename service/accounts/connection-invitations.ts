import { ServiceContext } from '../core/context';
import { Database } from '../core/database';
import { badRequest, found } from '../core/http-error';
import { MailedLink, clientAddress, createLink, readLink, redeemLink } from './mailed-links';

interface Invitation {
  readonly id: string;
  readonly orgId: string;
  readonly orgName: string;
  readonly recipientEmail: string;
  readonly recipientOrgName: string;
}

const PAGE = '/external-connection-authenticate';

/**
 * Invites somebody to connect one of their orgs with the one that asks. `address` is the page of the client that the
 * mail leads to, at the root or where packaged clients have it.
 */
export function mailInvitation(
  context: ServiceContext,
  connectionId: string,
  address = `${context.url}${PAGE}`,
): void {
  const link = new URL(clientAddress(context, address));
  if (link.pathname !== PAGE && link.pathname !== `/s${PAGE}`) {
    throw badRequest('The return address has to be the page for invitations.');
  }

  const invitation = found(
    context.db.get<Invitation>(
      `SELECT connection.id, org_id AS orgId, orgs.record ->> 'name' AS orgName,
         connection.record ->> 'recipientEmail' AS recipientEmail,
         connection.record ->> 'recipientOrgName' AS recipientOrgName
       FROM external_connections AS connection JOIN orgs ON orgs.id = org_id WHERE connection.id = ?`,
      connectionId,
    ),
  );
  const { id, orgId, orgName, recipientEmail, recipientOrgName } = invitation;
  Object.entries({ orgId, orgName, externalConnectionId: id, recipientOrgName }).forEach(([key, value]) =>
    link.searchParams.set(key, value),
  );
  context.outbox.sendToAnybody({
    to: recipientEmail,
    subject: `${orgName} would like to connect with ${recipientOrgName} on Halvio`,
    text: 'Connected organizations share channels and messages. The link works once, for two weeks.',
    link: createLink(context, { purpose: 'connection-invitation', subject: id }, link.href),
  });
}

/** Mails the demo's open invitations. Mails are lost with each restart, so there are new ones then. */
export function mailOpenInvitations(context: ServiceContext): void {
  context.db
    .all<{ id: string }>(
      `SELECT id FROM external_connections
       WHERE external_org_id IS NULL AND record ->> 'connectionStatus' = 'Pending'`,
    )
    .forEach(({ id }) => mailInvitation(context, id));
}

/** The address to which the link of an invitation was sent. */
export const recipientOf = (db: Database, token: string): string =>
  addressIn(db, readLink(db, token, 'connection-invitation'));

/** The address to which the link was sent. This also uses the link up. */
export const redeemInvitation = (db: Database, token: string): string =>
  db.transaction(() => addressIn(db, redeemLink(db, token, 'connection-invitation')));

const addressIn = (db: Database, { subject }: MailedLink): string =>
  found(
    db.get<{ email: string }>(
      `SELECT record ->> 'recipientEmail' AS email FROM external_connections WHERE id = ?`,
      subject,
    ),
  ).email;
