import { Component, computed, effect, inject, input, untracked } from '@angular/core';

import { IdentityAvatarComponent } from '@client/orgs/identity-avatar/identity-avatar.component';
import { UsersFacade } from '@client/orgs/users/users.facade';

const SHOWN = 3;

/** The faces of those who write in a thread. */
@Component({
  selector: 'halvio-thread-participants',
  imports: [IdentityAvatarComponent],
  template: `
    @for (id of shown(); track id) {
      <halvio-identity-avatar size="small" alt="" [avatar]="avatars().get(id)!" />
    }
    @if (known().length > shown().length) {
      <small>+{{ known().length - shown().length }}</small>
    }
  `,
  styles: `
    :host {
      display: inline-flex;
      align-items: center;
    }

    small {
      margin-left: 4px;
      color: var(--color-text-secondary);
    }
  `,
  host: { class: 'stacked-avatars' },
})
export class ThreadParticipantsComponent {
  readonly participants = input.required<readonly string[]>();

  private readonly users = inject(UsersFacade);
  protected readonly avatars = this.users.identityAvatarMap;
  protected readonly known = computed(() =>
    this.participants().filter((id) => this.users.usersMap().has(id)),
  );
  protected readonly shown = computed(() => this.known().slice(0, SHOWN));

  constructor() {
    // Participants who have left the channel may not be loaded yet.
    effect(() => {
      const ids = this.participants();
      untracked(() => this.users.loadUsersByIds(ids));
    });
  }
}
