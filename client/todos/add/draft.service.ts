import { Service, computed, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';

import { TaskLines } from './task-lines';

/** What people have begun to write in the panel. Each finds only their own, also when others were there meanwhile. */
@Service()
export class DraftService {
  private readonly auth = inject(AuthFacade);
  private readonly drafts = new Map<string, TaskLines>();

  /** The lines of whoever is signed in; they last as long as the page. */
  readonly tasksDraft = computed(() => {
    const personId = this.auth.currentPersonId() ?? '';
    const lines = this.drafts.get(personId) ?? new TaskLines();
    this.drafts.set(personId, lines);
    return lines;
  });
}
