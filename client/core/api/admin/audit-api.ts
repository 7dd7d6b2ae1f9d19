import { Service } from '@angular/core';

import {
  AuditEntry,
  AuditSearchRequest,
  FileAuditChannel,
  FileAuditEntry,
  FileAuditFilter,
  FileAuditSummary,
} from '@common/protocol/audit-records';

import { BaseApiService } from '../../http/base-api.service';
import { withRetry } from '../../http/retry-context';
import { path } from '../path';

/** The REST client of the log of sign-ins and of what happens to files. */
@Service()
export class AuditApi extends BaseApiService {
  constructor() {
    super('auditapi');
  }

  getAudits(request: AuditSearchRequest): Promise<AuditEntry[]> {
    return this.post('v1/orgs/[org]/audit/events/search', request);
  }

  /** Searches are sent as POST but change nothing, so they may be repeated. */
  searchFileEvents(request: AuditSearchRequest<FileAuditFilter>): Promise<FileAuditEntry[]> {
    return this.post('v1/orgs/[org]/audit/files/search', request, { context: withRetry(true) });
  }

  /** The public channels that the log can be narrowed to. */
  getFileAuditChannels(): Promise<FileAuditChannel[]> {
    return this.get('v1/orgs/[org]/audit/files/channels');
  }

  getFileAuditSummary(fileId: string, fromDateTime: string, toDateTime?: string): Promise<FileAuditSummary> {
    return this.get(path`v1/orgs/[org]/audit/files/${fileId}/summary`, {
      params: { fromDateTime, ...(toDateTime && { toDateTime }) },
    });
  }
}
