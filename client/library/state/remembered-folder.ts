import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

const STORAGE_KEY = 'org-library-panel-folder';

interface Remembered {
  readonly orgId: string;
  readonly folderId: string | null;
}

/** Keeps the last open folder for the next visit to the same org. */
export function persistFolder(orgId: string | undefined, folderId: string | null): void {
  if (orgId) {
    const remembered: Remembered = { orgId, folderId };
    BrowserStorageService.setLocalStorageItem(STORAGE_KEY, JSON.stringify(remembered));
  }
}

/** The remembered folder of this org; null, which is the root, if there is none. */
export function readPersistedFolder(orgId: string | undefined): string | null {
  try {
    const stored = JSON.parse(
      BrowserStorageService.getLocalStorageItem(STORAGE_KEY) ?? '',
    ) as Partial<Remembered> | null;
    return orgId && stored?.orgId === orgId && typeof stored.folderId === 'string' ? stored.folderId : null;
  } catch {
    return null;
  }
}
