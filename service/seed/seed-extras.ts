import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

import type { ExternalConnection, Integration } from '@client/core/records/org-records';

import { ServiceContext } from '../core/context';

export const userIn = ({ db }: ServiceContext, orgId: string, field: 'email' | 'userType', value: string) =>
  db.get<{ id: string }>(`SELECT id FROM users WHERE org_id = ? AND record ->> ? = ?`, orgId, field, value)
    ?.id ?? '';

/** Connects two orgs, so that people of one can visit the other. */
export function connectOrgs(context: ServiceContext, hostId: string, guestId: string): void {
  const guest = context.db.get<{ name: string }>(
    `SELECT record ->> 'name' AS name FROM orgs WHERE id = ?`,
    guestId,
  );
  const record: Partial<ExternalConnection> = {
    recipientEmail: 'kaya@lantern.example',
    recipientOrgName: guest?.name ?? '',
    reasonForConnection: 'Pictures and films for the autumn release',
    createdDateTime: new Date(Date.now() - 60 * 86_400_000).toISOString(),
    connectionStatus: 'Active',
    allowDirectMessages: true,
    allowFileUploads: true,
    allowNicknames: true,
    groupsThatCanJoin: 'SpecificUsers',
  };
  const initiatedBy = userIn(context, hostId, 'email', 'ann@northwind.example');
  insertConnection(context, hostId, guestId, initiatedBy, record);
}

/** Invites the owner of another org to a connection, which nobody has taken up yet. */
export function inviteToConnect(
  context: ServiceContext,
  hostId: string,
  invitation: { readonly from: string; readonly to: string; readonly toOrg: string },
): void {
  const record: Partial<ExternalConnection> = {
    recipientEmail: invitation.to,
    recipientOrgName: invitation.toOrg,
    reasonForConnection: 'The anniversary book',
    createdDateTime: new Date(Date.now() - 86_400_000).toISOString(),
    connectionStatus: 'Pending',
    allowDirectMessages: true,
    allowFileUploads: true,
    allowNicknames: true,
    groupsThatCanJoin: 'SpecificUsers',
  };
  insertConnection(context, hostId, null, userIn(context, hostId, 'email', invitation.from), record);
}

function insertConnection(
  { db }: ServiceContext,
  hostId: string,
  guestId: string | null,
  initiatedBy: string,
  record: Partial<ExternalConnection>,
): void {
  db.run(
    'INSERT INTO external_connections (id, org_id, external_org_id, initiated_by, record) VALUES (?, ?, ?, ?, ?)',
    randomUUID(),
    hostId,
    guestId,
    initiatedBy,
    JSON.stringify(record),
  );
}

/** Adds the app that the org's bot belongs to. */
export function insertBotApp(context: ServiceContext, orgId: string): void {
  const botUserId = userIn(context, orgId, 'userType', 'IntegrationBot');
  if (!botUserId) {
    return;
  }
  const now = new Date().toISOString();
  const slashCommands = [
    { command: '/deploy', description: 'Bring a release to staging or production' },
    { command: '/deploys', description: 'See what was deployed lately' },
  ];
  const record: Partial<Integration> = {
    name: 'Deploy Bot',
    description: 'Says what went live, and when.',
    type: 'Bot',
    status: 'Enabled',
    catalogEntryId: 'deploy-bot',
    configuration: { type: 'Bot', slashCommands },
    slashCommands,
    createdAt: now,
    updatedAt: now,
  };
  context.db.run(
    'INSERT INTO integrations (id, org_id, bot_user_id, record) VALUES (?, ?, ?, ?)',
    randomUUID(),
    orgId,
    botUserId,
    JSON.stringify(record),
  );
}

/** Adds the app that decides which GIFs the org may see. */
export function insertGifApp(context: ServiceContext, orgId: string): void {
  const now = new Date().toISOString();
  const record: Partial<Integration> = {
    name: 'Giphy',
    description: 'Search for GIFs, and send them.',
    icon: 'giphy',
    type: 'Giphy',
    status: 'Enabled',
    catalogEntryId: 'giphy',
    configuration: { type: 'Giphy', contentRating: 'pg-13' },
    createdAt: now,
    updatedAt: now,
  };
  context.db.run(
    'INSERT INTO integrations (id, org_id, record) VALUES (?, ?, ?)',
    randomUUID(),
    orgId,
    JSON.stringify(record),
  );
}

const EMOJIS = [
  { name: 'northwind', keywords: ['compass', 'logo'] },
  { name: 'lantern-studio', keywords: ['light', 'logo'] },
  { name: 'zib', keywords: ['bot', 'hello'] },
];

export function insertCustomEmojis(context: ServiceContext, orgId: string, createdBy: string): void {
  for (const { name, keywords } of EMOJIS) {
    const image = readFileSync(join(import.meta.dirname, 'emojis', `${name}.png`), 'base64');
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
