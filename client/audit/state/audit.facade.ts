import { Service, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { AuditApi } from '@client/core/api/admin/audit-api';
import { BaseFacade } from '@client/core/facade/base-facade';
import {
  AuditEntry,
  AuditPeriod,
  FileAuditChannel,
  FileAuditEntry,
  FileAuditFilter,
  FileAuditSummary,
} from '@common/protocol/audit-records';

import { AuditList } from './audit-list';

interface AuditState {
  readonly channels: readonly FileAuditChannel[];
  readonly summary: FileAuditSummary | undefined;
}

/** The log of sign-ins and of what happened to files. */
@Service()
export class AuditFacade extends BaseFacade<AuditState> {
  private readonly api = inject(AuditApi);
  override readonly state = this.initState({ channels: [], summary: undefined });

  readonly signIns = new AuditList<AuditEntry, AuditPeriod>(
    { read: (request) => this.api.getAudits(request), failure: 'Failed to load audit entries' },
    this.generation,
  );
  readonly fileEvents = new AuditList<FileAuditEntry, FileAuditFilter>(
    { read: (request) => this.api.searchFileEvents(request), failure: 'Failed to load file audit entries' },
    this.generation,
  );

  private readonly channelList = this.loader({
    read: () => this.api.getFileAuditChannels(),
    write: (channels) => patchState(this.state, { channels }),
  });
  readonly loadChannels = (): Promise<void> => this.channelList.load();

  private period: readonly [fileId: string, from: string, to: string] | undefined;
  private readonly summaryLoader = this.loader({
    read: () => (this.period ? this.api.getFileAuditSummary(...this.period) : Promise.resolve(undefined)),
    write: (summary) => patchState(this.state, { summary }),
    isShown: () => this.period !== undefined,
  });
  readonly summaryStatus = this.summaryLoader.status;

  /** Sums up what happened to one file. */
  loadSummary(fileId: string, { fromDateTime, toDateTime }: AuditPeriod): void {
    this.clearSummary();
    this.period = [fileId, fromDateTime, toDateTime];
    void this.summaryLoader.load();
  }

  clearSummary(): void {
    this.period = undefined;
    this.summaryLoader.forget();
    patchState(this.state, { summary: undefined });
  }
}
