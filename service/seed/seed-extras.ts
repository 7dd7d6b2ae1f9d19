import { randomUUID } from 'node:crypto';

import type { ExternalConnection, Integration } from '@client/core/records/org-records';

import { ServiceContext } from '../core/context';
import { drawBot } from './portraits/bot';
import { BOTS } from './portraits/portraits';

const userIn = ({ db }: ServiceContext, orgId: string, field: 'email' | 'userType', value: string) =>
  db.get<{ id: string }>(`SELECT id FROM users WHERE org_id = ? AND record ->> ? = ?`, orgId, field, value)
    ?.id ?? '';

/** The connection through which one org's people visit the other. */
export function connectOrgs(context: ServiceContext, hostId: string, guestId: string): void {
  const host = context.db.get<{ name: string }>(
    `SELECT record ->> 'name' AS name FROM orgs WHERE id = ?`,
    guestId,
  );
  const record: Partial<ExternalConnection> = {
    recipientEmail: 'kaya@lantern.example',
    recipientOrgName: host?.name ?? '',
    reasonForConnection: 'Pictures and films for the autumn release',
    createdDateTime: new Date(Date.now() - 60 * 86_400_000).toISOString(),
    connectionStatus: 'Active',
    allowDirectMessages: true,
    allowFileUploads: true,
    allowNicknames: true,
    groupsThatCanJoin: 'SpecificUsers',
  };
  context.db.run(
    'INSERT INTO external_connections (id, org_id, external_org_id, initiated_by, record) VALUES (?, ?, ?, ?, ?)',
    randomUUID(),
    hostId,
    guestId,
    userIn(context, hostId, 'email', 'ann@northwind.example'),
    JSON.stringify(record),
  );
}

/** The app behind the org's bot. */
export function insertBotApp(context: ServiceContext, orgId: string): void {
  const botUserId = userIn(context, orgId, 'userType', 'IntegrationBot');
  if (!botUserId) {
    return;
  }
  const now = new Date().toISOString();
  const record: Partial<Integration> = {
    name: 'Deploy Bot',
    description: 'Says what went live, and when.',
    type: 'Bot',
    status: 'Enabled',
    configuration: { type: 'Bot', slashCommands: [] },
    slashCommands: [],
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

const COMPASS = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64" width="128" height="128">
<circle cx="32" cy="32" r="29" fill="#f7f4ec" stroke="#2c5d8f" stroke-width="5"/>
<path d="M32 10l8 22H24z" fill="#d9412f"/><path d="M32 54l8-22H24z" fill="#2c5d8f"/><circle cx="32" cy="32" r="3.5" fill="#fff"/></svg>`;

const LANTERN = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64" width="128" height="128">
<path d="M22 14a10 9 0 0 1 20 0" fill="none" stroke="#5a3b2a" stroke-width="4"/><rect x="18" y="13" width="28" height="7" rx="2" fill="#5a3b2a"/>
<path d="M19 20h26l5 30H14z" fill="#ffd166"/><path d="M32 26c6 7 6 10 6 13a6 6 0 0 1-12 0c0-3 0-6 6-13z" fill="#ef6c3a"/>
<rect x="12" y="50" width="40" height="8" rx="3" fill="#5a3b2a"/></svg>`;

const bare = (svg: string) => svg.replace(/<rect width="200" height="200"[^>]*>/, '');

const EMOJIS = [
  { name: 'northwind', keywords: ['compass', 'logo'], svg: COMPASS },
  { name: 'lantern', keywords: ['light', 'logo'], svg: LANTERN },
  ...(BOTS['Zib'] ? [{ name: 'zib', keywords: ['bot', 'hello'], svg: bare(drawBot(BOTS['Zib'])) }] : []),
];

export function insertCustomEmojis(context: ServiceContext, orgId: string): void {
  for (const { name, keywords, svg } of EMOJIS) {
    context.db.run(
      'INSERT INTO custom_emojis (id, org_id, name, keywords, image_data) VALUES (?, ?, ?, ?, ?)',
      randomUUID(),
      orgId,
      name,
      JSON.stringify(keywords),
      `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`,
    );
  }
}
