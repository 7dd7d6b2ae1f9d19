import { BrowserStorageService } from '../storage/browser-storage.service';

const KEY = 'pending-login-org';
const TTL_MS = 600_000;

/**
 * The org that somebody was on the way to when they had to sign in, for instance by the link of a call room.
 */
export const PendingLoginOrg = {
  set({ orgId }: { readonly orgId: string }): void {
    BrowserStorageService.setLocalStorageItem(KEY, JSON.stringify({ orgId, expiresAt: Date.now() + TTL_MS }));
  },

  clear(): void {
    BrowserStorageService.removeLocalStorageItem(KEY);
  },

  /** Reads the entry without removing it. */
  peek(): { readonly orgId: string } | undefined {
    const { orgId, expiresAt } = read();
    if (typeof orgId === 'string' && orgId && Number(expiresAt) > Date.now()) {
      return { orgId };
    }
    PendingLoginOrg.clear();
    return undefined;
  },
};

function read(): { readonly orgId?: unknown; readonly expiresAt?: unknown } {
  try {
    return JSON.parse(BrowserStorageService.getLocalStorageItem(KEY) ?? '{}') ?? {};
  } catch {
    return {};
  }
}
