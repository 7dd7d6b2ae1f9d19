import { Signal, computed, effect, inject, untracked } from '@angular/core';

import { IdentityAvatar, buildIdentityAvatar } from '@client/orgs/identity-avatar/identity-avatar';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ChatMessage } from '@common/protocol/chat-records';
import { UserType } from '@common/protocol/people-records';

const NOBODY = buildIdentityAvatar({});

/** Written by the service itself, about a call for example. */
export function isSystemMessage(message: ChatMessage | undefined): boolean {
  return Boolean(message?.isBotMessage && !message.integrationId);
}

/** Who wrote a message, the same in every view of it. Create it in a field: it uses `inject`. */
export class MessageAuthor {
  private readonly users = inject(UsersFacade);
  private readonly orgs = inject(OrgsFacade);

  constructor(private readonly message: Signal<ChatMessage | undefined>) {
    effect(() => {
      const id = this.userId();
      if (id) {
        untracked(() => this.users.loadUsersByIds([id]));
      }
    });
  }

  readonly integration = computed(() => {
    const id = this.message()?.integrationId;
    return id ? this.orgs.integrationsMap().get(id) : undefined;
  });
  /** An app writes through its bot. Once it has been removed, only the message still names that. */
  readonly userId = computed(
    () => this.integration()?.botUser?.userId ?? this.message()?.userId ?? undefined,
  );
  readonly user = computed(() => this.users.usersMap().get(this.userId() ?? ''));

  private readonly isAsked = computed(() => this.users.attemptedUserIdsMap().has(this.userId() ?? ''));
  readonly isLoading = computed(() => !this.user() && !this.integration() && !this.isAsked());
  /** Whether the author is no longer in the org: asked for, and still unknown. */
  readonly isDeleted = computed(() => !this.user() && !this.integration() && this.isAsked());

  readonly label = computed(
    () =>
      this.user()?.displayName ?? this.integration()?.name ?? (this.isDeleted() ? 'Deleted User' : undefined),
  );
  readonly avatar = computed((): IdentityAvatar => {
    const [user, integration] = [this.user(), this.integration()];
    const known = user && this.users.identityAvatarMap().get(user.id);
    return known ?? (integration ? buildIdentityAvatar({ user, integration }) : NOBODY);
  });
  readonly isApp = computed(
    () => Boolean(this.message()?.integrationId) || this.user()?.userType === UserType.IntegrationBot,
  );
}
