import { Service, inject, signal } from '@angular/core';

import { Identity } from '../session/identity';
import { BrowserStorageService } from '../storage/browser-storage.service';

const KEY = 'org-last-login';

export type OrgLastLoginMap = Readonly<Record<string, number>>;

/** When the person last signed in to each of their orgs on this device. */
@Service()
export class OrgLastLogin {
  private readonly identity = inject(Identity);
  private readonly times = signal<OrgLastLoginMap>({});
  readonly map = this.times.asReadonly();

  record(): void {
    const userId = this.identity.userId();
    const orgId = this.identity.orgId();
    if (userId && orgId) {
      this.times.set({ ...read(userId), [orgId]: Date.now() });
      BrowserStorageService.setLocalStorageItem(KEY, JSON.stringify(this.times()), userId);
    }
  }
}

function read(userId: string): OrgLastLoginMap {
  try {
    return JSON.parse(BrowserStorageService.getLocalStorageItem(KEY, userId) ?? '{}') as OrgLastLoginMap;
  } catch {
    return {};
  }
}
