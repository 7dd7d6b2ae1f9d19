import { HttpClient } from '@angular/common/http';
import { Service, computed, inject, signal } from '@angular/core';
import { exhaustMap, firstValueFrom, interval, merge } from 'rxjs';

import { failedImports } from '../utils/async/import-again';

const POLL_INTERVAL_MS = 300_000;

/** Knows this client's version, and notices when the site serves another one. */
@Service()
export class AppVersionService {
  private readonly http = inject(HttpClient);
  private readonly ownVersion = signal<string | undefined>(undefined);
  private readonly serverVersion = signal<string | undefined>(undefined);

  readonly clientVersion = this.ownVersion.asReadonly();
  readonly hasNewVersion = computed(() => {
    const [own, server] = [this.ownVersion(), this.serverVersion()];
    return Boolean(own && server && own !== server);
  });

  constructor() {
    void this.start();
  }

  private async start(): Promise<void> {
    await this.read();
    const version = this.serverVersion();
    if (version !== undefined) {
      this.ownVersion.set(version);
      merge(interval(POLL_INTERVAL_MS), failedImports)
        .pipe(exhaustMap(() => this.read()))
        .subscribe();
    }
  }

  /** Keeps the last known version if reading fails. */
  private async read(): Promise<void> {
    try {
      this.serverVersion.set(await firstValueFrom(this.http.get('version.txt', { responseType: 'text' })));
    } catch {
      return;
    }
  }
}
