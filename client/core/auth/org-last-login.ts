import { Service, inject, signal } from '@angular/core';

import { Identity } from '../session/identity';
import { BrowserStorageService } from '../storage/browser-storage.service';

const KEY = 'org-last-login';

export type OrgLastLoginMap = Readonly<Record<string, number>>;

/** When the person last signed in to each of their orgs on this device. Their user id differs from org to org. */
@Service()
export class OrgLastLogin {
  private readonly identity = inject(Identity);
  private readonly times = signal<OrgLastLoginMap>({});
  readonly map = this.times.asReadonly();

  record(): void {
    const personId = this.identity.personId();
    const orgId = this.identity.orgId();
    if (personId && orgId) {
      this.times.set({ ...read(personId), [orgId]: Date.now() });
      BrowserStorageService.setLocalStorageItem(KEY, JSON.stringify(this.times()), personId);
    }
  }
}

function read(personId: string): OrgLastLoginMap {
  try {
    return JSON.parse(BrowserStorageService.getLocalStorageItem(KEY, personId) ?? '{}') as OrgLastLoginMap;
  } catch {
    return {};
  }
}
