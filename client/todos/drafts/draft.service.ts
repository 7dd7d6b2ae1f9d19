import { Service, computed, inject, signal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

const STORAGE_KEY = 'todos-draft';
const NOTHING: readonly string[] = [''];

/**
 * The lines that people have begun to type for a new to-do. Everybody finds only their own, also after a
 * reload or when somebody else was signed in meanwhile.
 */
@Service()
export class DraftService {
  private readonly personId = inject(AuthFacade).currentPersonId;
  private readonly changed = signal<ReadonlyMap<string, readonly string[]>>(new Map());

  /** One text a line, and one empty line if nothing is typed. */
  readonly tasksDraft = computed(() => {
    const personId = this.personId();
    return personId ? (this.changed().get(personId) ?? kept(personId)) : NOTHING;
  });

  saveTasksDraft(lines: readonly string[]): void {
    const personId = this.personId();
    if (personId) {
      this.changed.update((drafts) => new Map(drafts).set(personId, lines));
      BrowserStorageService.setLocalStorageItem(STORAGE_KEY, JSON.stringify(lines), personId);
    }
  }

  clearTasksDraft(): void {
    const personId = this.personId();
    if (personId) {
      this.changed.update((drafts) => new Map(drafts).set(personId, NOTHING));
      BrowserStorageService.removeLocalStorageItem(STORAGE_KEY, personId);
    }
  }
}

function kept(personId: string): readonly string[] {
  try {
    const lines: unknown = JSON.parse(BrowserStorageService.getLocalStorageItem(STORAGE_KEY, personId) ?? '');
    return Array.isArray(lines) && lines.length ? lines.map(String) : NOTHING;
  } catch {
    return NOTHING;
  }
}
