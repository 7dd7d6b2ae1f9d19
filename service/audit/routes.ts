import { FastifyInstance } from 'fastify';

import type { AuditEntry, FileAuditChannel, FileAuditSummary } from '@common/protocol/audit-records';

import { requirePermission } from '../accounts/rights';
import { ServiceContext } from '../core/context';
import { endpoints } from '../core/endpoints';
import { required } from '../core/fields';
import { AuditSearch, timeIn } from './audit-search';
import { searchFileEvents } from './file-search';

const SIGN_INS = {
  columns: `id AS auditEventId, user_id AS userId, name, event_type AS eventType, status,
    happened_at AS eventDateTime, ip_address AS ipAddress, location`,
  from: 'sign_in_events AS events',
  sortable: {
    Name: 'events.name COLLATE NOCASE',
    EventDateTime: 'events.happened_at',
    IpAddress: 'events.ip_address',
    Location: 'events.location COLLATE NOCASE',
  },
};

/** What the org's owners and admins can read of sign-ins and of what happened to files. */
export function auditRoutes(app: FastifyInstance, context: ServiceContext): void {
  const on = endpoints(app, context, '/auditapi/v1/orgs/:orgId/audit');

  on.post('/events/search', (call): AuditEntry[] => {
    requirePermission(call.context, call.caller, 'halvio.audit_event|read');
    return new AuditSearch(call).run<AuditEntry>(SIGN_INS);
  });

  on.post('/files/search', (call) => {
    requirePermission(call.context, call.caller, 'halvio.file_audit_event|read');
    return searchFileEvents(call);
  });

  on.get('/files/channels', (call): FileAuditChannel[] => {
    requirePermission(call.context, call.caller, 'halvio.file_audit_event|read');
    return call.context.db.all<FileAuditChannel>(
      `SELECT id AS channelId, record ->> 'name' AS name FROM chats
       WHERE org_id = ? AND type = 'Public' ORDER BY record ->> 'name' COLLATE NOCASE`,
      call.caller.orgId,
    );
  });

  on.get('/files/:fileId/summary', (call): FileAuditSummary | undefined => {
    requirePermission(call.context, call.caller, 'halvio.file_audit_event|read');
    const { fromDateTime, toDateTime } = call.query;
    return call.context.db.get<FileAuditSummary>(
      `SELECT count(*) FILTER (WHERE action = 'Viewed') AS views,
         count(*) FILTER (WHERE action = 'Downloaded') AS downloads, count(DISTINCT user_id) AS people
       FROM file_events
       WHERE file_id = ? AND org_id = ? AND happened_at BETWEEN ? AND ? AND action IN ('Viewed', 'Downloaded')`,
      call.params.fileId,
      call.caller.orgId,
      timeIn(required(fromDateTime, 'fromDateTime')),
      toDateTime === undefined ? '~' : timeIn(toDateTime),
    );
  });
}
