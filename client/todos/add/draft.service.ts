import { Service, computed, effect, inject, untracked } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { TaskLines } from './task-lines';

const STORAGE_KEY = 'todos-draft';

/**
 * What people have begun to write in the panel. Everybody finds only their own, also after a reload or when
 * somebody else was signed in meanwhile.
 */
@Service()
export class DraftService {
  private readonly auth = inject(AuthFacade);
  private readonly drafts = new Map<string, TaskLines>();

  /** The lines of whoever is signed in. */
  readonly tasksDraft = computed(() => {
    const personId = this.auth.currentPersonId() ?? '';
    const lines = this.drafts.get(personId) ?? untracked(() => new TaskLines(kept(personId)));
    this.drafts.set(personId, lines);
    return lines;
  });

  forgetOwn(): void {
    const personId = this.auth.currentPersonId();
    if (personId) {
      this.tasksDraft().take();
      BrowserStorageService.removeLocalStorageItem(STORAGE_KEY, personId);
    }
  }

  constructor() {
    effect(() => {
      const personId = this.auth.currentPersonId();
      const lines = this.tasksDraft();
      if (personId && lines.hasText()) {
        BrowserStorageService.setLocalStorageItem(STORAGE_KEY, JSON.stringify(lines.texts()), personId);
      } else if (personId) {
        BrowserStorageService.removeLocalStorageItem(STORAGE_KEY, personId);
      }
    });
  }
}

function kept(personId: string): readonly string[] {
  try {
    const texts: unknown = JSON.parse(BrowserStorageService.getLocalStorageItem(STORAGE_KEY, personId) ?? '');
    return Array.isArray(texts) ? texts.map(String) : [];
  } catch {
    return [];
  }
}
