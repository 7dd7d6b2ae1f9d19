/*
 * Adds what a seeded org has besides its people and chats: connections to other orgs with their
 * log, apps, and custom emojis. Most functions write rows straight away and look up users by a
 * field of their record, so the users have to be in the database before. Times are counted back
 * from now, which keeps the data looking recent whenever it is seeded.
 */
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

import type { ExternalConnectionActivityType } from '@common/protocol/org-records';

import { ACCOUNT_APP, CatalogApp, GIF_APP } from '../apps/catalog';
import { insertIntegration } from '../apps/integrations';
import { DEPLOY_BOT_URL } from '../chat/apps/deploy-bot';
import { insertConnection } from '../connections/connection';
import { ServiceContext } from '../core/context';
import { orgById } from '../orgs/orgs';

/**
 * `field` is a key in the user's JSON record, not a column. Without a match the result is an empty
 * string rather than undefined, which callers such as `insertBotApp` test for.
 */
export const userIn = ({ db }: ServiceContext, orgId: string, field: 'email' | 'userType', value: string) =>
  db.get<{ id: string }>(`SELECT id FROM users WHERE org_id = ? AND record ->> ? = ?`, orgId, field, value)
    ?.id ?? '';

/**
 * Shared by the active connection and the pending one.
 */
const TERMS = {
  allowDirectMessages: true,
  allowFileUploads: true,
  allowNicknames: true,
  groupsThatCanJoin: 'SpecificUsers',
} as const;

const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();

/** Connects two orgs, so that people of one can visit the other. Those who do already are its members. */
export function connectOrgs(context: ServiceContext, hostId: string, invitedId: string): void {
  // Made here rather than by the insert, because the log, the members and the visits below refer
  // to it.
  const id = randomUUID();
  insertConnection(context.db, {
    id,
    hostId,
    invitedId,
    initiatedBy: userIn(context, hostId, 'email', 'ann@northwind.example'),
    details: {
      ...TERMS,
      recipientEmail: 'kaya@lantern.example',
      recipientOrgName: orgById(context, invitedId).name,
      reasonForConnection: 'Pictures and films for the autumn release',
      createdDateTime: daysAgo(60),
      connectionStatus: 'Active',
    },
  });
  // The entries must go from oldest to newest, since `seedLog` adds a minute for each position.
  seedLog(context, id, [
    ['Initiate', hostId, 'ann@northwind.example', 60],
    ['Associate', invitedId, 'kaya@lantern.example', 59],
    ['Accept', invitedId, 'kaya@lantern.example', 59],
    ['Accept', hostId, 'ann@northwind.example', 58],
  ]);
  // Finds the users of the host org whose home user belongs to the invited org. People without a
  // home user drop out of the join, and visitors who are inserted later are not picked up.
  const visitors = context.db.all<{ id: string; homeUserId: string }>(
    `SELECT users.id, home.id AS homeUserId FROM users JOIN users AS home ON home.id = users.home_user_id
     WHERE users.org_id = ? AND home.org_id = ?`,
    hostId,
    invitedId,
  );
  for (const visitor of visitors) {
    // Membership belongs to the person's user at home, while the visit below is recorded for their
    // user in the host org.
    context.db.run(
      'INSERT INTO connection_members (id, connection_id, user_id, created_at) VALUES (?, ?, ?, ?)',
      randomUUID(),
      id,
      visitor.homeUserId,
      daysAgo(58),
    );
    context.db.run('INSERT INTO connection_visits (user_id, connection_id) VALUES (?, ?)', visitor.id, id);
  }
}

/** Invites the owner of another org to a connection, which nobody has taken up yet. */
export function inviteToConnect(
  context: ServiceContext,
  hostId: string,
  invitation: { readonly from: string; readonly to: string; readonly toOrg: string },
): void {
  const id = randomUUID();
  // There is no invited org yet, so its place is null and just the name and address from the
  // invitation are known. The status stays "Pending", and the log has a single entry.
  insertConnection(context.db, {
    id,
    hostId,
    invitedId: null,
    initiatedBy: userIn(context, hostId, 'email', invitation.from),
    details: {
      ...TERMS,
      recipientEmail: invitation.to,
      recipientOrgName: invitation.toOrg,
      reasonForConnection: 'The anniversary book',
      createdDateTime: daysAgo(1),
      connectionStatus: 'Pending',
    },
  });
  seedLog(context, id, [['Initiate', hostId, invitation.from, 1]]);
}

function seedLog(
  context: ServiceContext,
  connectionId: string,
  entries: readonly (readonly [ExternalConnectionActivityType, orgId: string, email: string, days: number])[],
): void {
  // The added minutes keep entries of the same day in order: the two from 59 days ago are at
  // positions 1 and 2, so they end up a minute apart.
  entries.forEach(([activity, orgId, email, days], index) =>
    context.db.run(
      `INSERT INTO connection_activities (id, connection_id, activity, org_id, user_id, happened_at)
       VALUES (?, ?, ?, ?, ?, ?)`,
      randomUUID(),
      connectionId,
      activity,
      orgId,
      userIn(context, orgId, 'email', email),
      new Date(Date.parse(daysAgo(days)) + index * 60_000).toISOString(),
    ),
  );
}

/** Adds the app that the org's bot belongs to. */
export function insertBotApp(context: ServiceContext, orgId: string): void {
  // The app needs a bot user to act as, so an org without one gets no app.
  const botUserId = userIn(context, orgId, 'userType', 'IntegrationBot');
  if (!botUserId) {
    return;
  }
  // Both commands are handled by the integration, so that field is added to them in one place.
  const slashCommands = [
    {
      command: '/deploy',
      description: 'Bring a release to staging or production',
      usageHint: '[release] to [place]',
    },
    { command: '/deploys', description: 'See what was deployed lately' },
  ].map((command) => ({ ...command, handlerType: 'Integration' }));
  insertIntegration(
    context,
    orgId,
    {
      name: 'Deploy Bot',
      description: 'Says what went live, and when.',
      type: 'Bot',
      status: 'Enabled',
      catalogEntryId: null,
      configuration: { type: 'Bot', botEndpointUrl: DEPLOY_BOT_URL, slashCommands },
    },
    botUserId,
  );
}

/** Adds an app that people can link with an account of their own. */
export function insertAccountApp(context: ServiceContext, orgId: string): void {
  insertCatalogApp(context, orgId, ACCOUNT_APP);
}

/** Adds the app that decides which GIFs the org may see. */
export function insertGifApp(context: ServiceContext, orgId: string): void {
  insertCatalogApp(context, orgId, GIF_APP);
}

/**
 * The entry's own id becomes `catalogEntryId`, which links the org's app to the catalog. Taking it
 * out of the rest keeps it from being passed as the id of the integration.
 */
function insertCatalogApp(context: ServiceContext, orgId: string, { id, ...app }: CatalogApp): void {
  insertIntegration(context, orgId, { ...app, catalogEntryId: id, status: 'Enabled' });
}

/**
 * The name is also the name of the PNG file, so a new entry needs a picture in the "emojis" folder
 * next to this module.
 */
const EMOJIS = [
  { name: 'northwind', keywords: ['compass', 'logo'] },
  { name: 'lantern-studio', keywords: ['light', 'logo'] },
  { name: 'zib', keywords: ['bot', 'hello'] },
];

export function insertCustomEmojis(context: ServiceContext, orgId: string, createdBy: string): void {
  for (const { name, keywords } of EMOJIS) {
    // A missing file throws and ends the seeding.
    const image = readFileSync(join(import.meta.dirname, 'emojis', `${name}.png`), 'base64');
    // The picture is stored in the row itself as a data URL. An empty `createdBy`, which `userIn`
    // gives for an unknown user, is stored as null.
    context.db.run(
      'INSERT INTO custom_emojis (id, org_id, name, keywords, image_data, created_by) VALUES (?, ?, ?, ?, ?, ?)',
      randomUUID(),
      orgId,
      name,
      JSON.stringify(keywords),
      `data:image/png;base64,${image}`,
      createdBy || null,
    );
  }
}
