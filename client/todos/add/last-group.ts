import { computed, inject, signal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { TodosFacade } from '../state/todos.facade';

const KEY = 'todos-last-group';

/** The group that gets new to-dos: the one that the person has chosen last, as long as it is there. */
export class LastGroup {
  private readonly todos = inject(TodosFacade);
  private readonly auth = inject(AuthFacade);
  private readonly chosen = signal<string | undefined>(undefined);

  private readonly stored = computed(() => {
    const personId = this.auth.currentPersonId();
    return personId && BrowserStorageService.getLocalStorageItem(KEY, personId);
  });

  readonly id = computed(() => {
    const groups = this.todos.pendingGroups();
    const wanted = this.chosen() ?? this.stored();
    const group =
      groups.find(({ id }) => id === wanted) ?? groups.find(({ isDefault }) => isDefault) ?? groups[0];
    return group?.id;
  });

  choose(id: string): void {
    this.chosen.set(id);
    const personId = this.auth.currentPersonId();
    if (personId) {
      BrowserStorageService.setLocalStorageItem(KEY, id, personId);
    }
  }
}
