import { Injector, Service, computed, inject, untracked } from '@angular/core';

import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { OrgUser } from '@client/orgs/users/org-user';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { CustomEmoji, CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';

import { CallStore } from '../call-store';

const NO_USERS: ReadonlyMap<string, OrgUser> = new Map();
const NO_EMOJIS: readonly CustomEmoji[] = [];
const NO_EMOJI_MAP: CustomEmojiMap = new Map();

/** The people and the emoji of the person's org. Visitors have none, and their page never asks for any. */
@Service()
export class CallOrg {
  private readonly injector = inject(Injector);
  private readonly isVisitor = inject(CallStore).state.isVisitor;

  // These stores read their data as soon as they are there.
  private readonly users = () => untracked(() => this.injector.get(UsersFacade));
  private readonly emojis = () => untracked(() => this.injector.get(CustomEmojisFacade));

  readonly usersMap = computed(() => (this.isVisitor() ? NO_USERS : this.users().usersMap()));
  readonly customEmojis = computed(() => (this.isVisitor() ? NO_EMOJIS : this.emojis().packEmojis()));
  readonly customEmojiMap = computed(() =>
    this.isVisitor() ? NO_EMOJI_MAP : this.emojis().customEmojiMap(),
  );

  loadUsers(userIds: readonly string[]): void {
    if (!this.isVisitor()) {
      this.users().loadUsersByIds(userIds);
    }
  }
}
