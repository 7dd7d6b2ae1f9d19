/*
 * Shows a person by id as a button with avatar, name and online state, and opens a card with
 * details on a click. An effect asks the users and presence facades to load that id, while the
 * computed signals read the facades' maps and fill in as data arrives. Until a lookup has been
 * attempted a missing person counts as loading, and after that as deleted. The overlay and the
 * button share one open signal.
 */
import { CdkConnectedOverlay, CdkOverlayOrigin } from '@angular/cdk/overlay';
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';

import { HalvioOnlineUserFacade } from '@client/orgs/presence/halvio-online-user.facade';
import { IdentityAvatarComponent } from '@client/orgs/identity-avatar/identity-avatar.component';
import { buildIdentityAvatar } from '@client/orgs/identity-avatar/identity-avatar';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UserDetailsFlyoutComponent } from '@client/orgs/user-card/user-details-flyout.component';
import { UserStatusComponent } from '@client/orgs/user-status/user-status.component';
import { UsersFacade } from '@client/orgs/users/users.facade';

/** A person as the author of a message: loads what is missing, and opens the card. */
@Component({
  selector: 'gallery-author',
  imports: [
    CdkConnectedOverlay,
    CdkOverlayOrigin,
    IdentityAvatarComponent,
    UserDetailsFlyoutComponent,
    UserStatusComponent,
  ],
  template: `
    <button cdkOverlayOrigin #origin="cdkOverlayOrigin" (click)="isOpen.set(true)">
      <halvio-identity-avatar
        size="x-large"
        alt=""
        [avatar]="avatar()"
        [loadingUser]="isLoading()"
        [isDeleted]="!user() && !isLoading()"
        [isGuest]="user()?.isGuestUser || user()?.isConnectedUser"
        [isZib]="isZib()"
        [online]="isOnline()"
      />
      <span class="name">{{ user()?.displayName ?? (isLoading() ? '…' : 'Deleted User') }}</span>
      <span class="visually-hidden">{{ isOnline() ? 'online' : 'offline' }}</span>
    </button>
    @if (user()?.currentStatus; as status) {
      <halvio-user-status [status]="status" />
    }
    <ng-template
      cdkConnectedOverlay
      [cdkConnectedOverlayOrigin]="origin"
      [cdkConnectedOverlayOpen]="isOpen()"
      [cdkConnectedOverlayHasBackdrop]="true"
      cdkConnectedOverlayBackdropClass="cdk-overlay-transparent-backdrop"
      (backdropClick)="isOpen.set(false)"
      (detach)="isOpen.set(false)"
    >
      <div class="vyn-menu card" role="dialog" [attr.aria-label]="user()?.fullName ?? 'Deleted User'">
        <halvio-user-details-flyout
          [user]="user()"
          [userId]="userId()"
          [canDM]="true"
          [isOnline]="isOnline()"
          [isZib]="isZib()"
          [isOrgOwner]="user()?.isOwner ?? false"
          [isSpaceAdmin]="user()?.isAdmin ?? false"
        />
      </div>
    </ng-template>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 8px;
    }
    button {
      display: flex;
      align-items: center;
      gap: 10px;
      min-width: 0;
      padding: 6px 8px;
      border-radius: var(--radius-100);
      &:hover {
        background: var(--color-surface-hover);
      }
    }
    .name {
      overflow: hidden;
      font: var(--type-strong);
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    .card {
      width: 274px;
      padding: 0;
    }
  `,
})
export class AuthorComponent {
  readonly userId = input.required<string>();

  private readonly users = inject(UsersFacade);
  private readonly presence = inject(HalvioOnlineUserFacade);
  private readonly orgs = inject(OrgsFacade);

  /**
   * Both the backdrop and the detaching of the overlay set this back to false. Without the latter,
   * a card closed in another way would leave it at true, and the next click would change nothing.
   */
  protected readonly isOpen = signal(false);
  /**
   * Undefined both before the person is loaded and when there is no such person; the loading
   * signal below tells the two apart.
   */
  protected readonly user = computed(() => this.users.usersMap().get(this.userId()));
  /**
   * True only while the person is missing and the id hasn't been attempted. Once the id is among
   * the attempted ones and there is still no person, this turns false and the template falls back
   * to "Deleted User".
   */
  protected readonly isLoading = computed(
    () => !this.user() && !this.users.attemptedUserIdsMap().has(this.userId()),
  );
  /**
   * Falls back to an avatar built from no data, so the template has one to draw even for an
   * unknown id.
   */
  protected readonly avatar = computed(
    () => this.users.identityAvatarMap().get(this.userId()) ?? buildIdentityAvatar({}),
  );
  /**
   * Undefined as long as no presence is known for the id, which the template words as offline.
   */
  protected readonly isOnline = computed(() => this.presence.onlineStatus().get(this.userId())?.isOnline);
  protected readonly isZib = computed(() => this.userId() === this.orgs.zibUserId());

  constructor() {
    effect(() => {
      // The id is read here, outside the untracked part, so that a new id on the same component
      // runs the effect again.
      const ids = [this.userId()];
      // The facades may read their own signals while loading. Tracked, those reads would run the
      // effect again whenever a map changes, possibly because of this very load.
      untracked(() => {
        this.users.loadUsersByIds(ids);
        this.presence.loadUserPresences(ids);
      });
    });
  }
}
