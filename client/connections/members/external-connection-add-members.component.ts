import { Component, computed, inject, input, output, signal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { StringUtils } from '@client/core/utils/string-utils';
import { ConnectionCommands } from '@client/orgs/org/connections/connection-commands';
import { ShownConnection, externalUserName } from '@client/orgs/org/connections/external-connection';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { Arrow_Left } from '@client/ui-kit/icons';
import { Permission } from '@common/protocol/permission';

import { PersonRow } from './external-people';
import { PeopleTableComponent } from './people-table.component';
import { proposedUserIds } from './proposed-user-ids';

/** Lets somebody choose who else of the invited org shall take part. */
@Component({
  selector: 'halvio-external-connection-add-members',
  imports: [ButtonComponent, ButtonNameDirective, FocusOnShowDirective, PeopleTableComponent],
  template: `
    <header>
      <button
        class="vyn-button vyn-tertiary"
        vynFocusOnShow
        vynName="Back to members"
        [icon]="icons.Arrow_Left"
        (click)="backToConnection.emit()"
      ></button>
      <h2>Add members to connection</h2>
    </header>
    <halvio-people-table
      label="People to add"
      [people]="candidates()"
      [connection]="externalConnection()"
      [rightSideBuffer]="rightSideBuffer()"
      [isSelectable]="canAddMemberships()"
      (selectionChange)="selected.set($event)"
    >
      @if (canAddMemberships()) {
        <button
          class="vyn-button vyn-primary"
          [disabled]="!selectedUserIds().length"
          [attr.aria-busy]="isAdding() || null"
          (click)="handleAddMembers()"
        >
          Add {{ selectedCount() }}
        </button>
      }
    </halvio-people-table>
  `,
  styles: `
    @use '../../orgs/admin/admin-page' as *;

    @include admin-page;

    header {
      gap: 12px;
    }
  `,
})
export class ExternalConnectionAddMembersComponent {
  readonly externalConnection = input.required<ShownConnection>();
  readonly rightSideBuffer = input.required<number>();
  readonly backToConnection = output();

  private readonly connections = inject(OrgsFacade).connections;
  private readonly commands = inject(ConnectionCommands);
  protected readonly canAddMemberships = inject(AuthFacade).hasPermission(
    Permission.CreateExternalConnectionMembership,
  );
  protected readonly icons = { Arrow_Left };
  protected readonly isAdding = signal(false);

  private readonly id = computed(() => this.externalConnection().id);
  /** The people to choose from: everybody who neither takes part nor is proposed by either org. */
  protected readonly candidates = computed((): readonly PersonRow[] => {
    const { externalUsers, externalMembers, amendments } = this.connections.details.of(this.id());
    const taken = new Set([
      ...externalMembers.entities.map(({ userId }) => userId),
      ...proposedUserIds(amendments.entities),
    ]);
    return externalUsers.entities
      .filter(({ id }) => !taken.has(id))
      .map((user) => ({ ...user, displayName: externalUserName(user, this.externalConnection()) }));
  });

  protected readonly selected = signal<readonly PersonRow[]>([]);
  /** The selected people, without those who have joined or been proposed since. */
  protected readonly selectedUserIds = computed(() => {
    const candidateIds = new Set(this.candidates().map(({ id }) => id));
    return this.selected().flatMap(({ id }) => (candidateIds.has(id) ? id : []));
  });
  protected readonly selectedCount = computed(() =>
    StringUtils.count(this.selectedUserIds().length, 'member'),
  );

  protected async handleAddMembers(): Promise<void> {
    const userIds = this.selectedUserIds();
    if (!userIds.length || this.isAdding()) {
      return;
    }
    this.isAdding.set(true);
    try {
      await this.commands.createExternalConnectionMemberships(this.id(), userIds);
      this.backToConnection.emit();
    } catch {
      // After a failure, which a toast has told, the selection stays.
    } finally {
      this.isAdding.set(false);
    }
  }
}
