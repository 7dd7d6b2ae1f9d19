import { computed, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { ConfirmationData } from '@client/core/feedback/feedback';
import { BusyIds } from '@client/core/utils/async/busy-ids';
import { hasJoined, isPending } from '@client/orgs/users/org-user';
import { UserAdministration } from '@client/orgs/users/user-administration';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import {
  Crown_Duotone,
  Delete_Duotone,
  Group_Duotone,
  Guest_Duotone,
  Mail_Duotone,
  Prohibit_Duotone,
  Ribbon_Duotone,
} from '@client/ui-kit/icons';
import { TableRowAction } from '@client/ui-kit/table/table-config';
import { isOutsider } from '@common/people/is-outsider';
import { Roles } from '@common/protocol/people-records';
import { Permission } from '@common/protocol/permission';

import { TeammateRow } from './teammate-rows';

export const CONNECTED_ELSEWHERE = 'Connected users must be managed through the Connections page';
export const NO_WELCOME_TO_CONNECTED = 'Connected users can’t receive welcome emails';
export const WELCOME_IS_FOR_PENDING = 'Welcome emails can only be sent to pending invites';

const LAST_OWNER = 'You cannot remove the last Organization Owner';
const ONLY_OWNERS = 'Only Organization Owners can do this';

interface Question extends ConfirmationData {
  readonly run: () => Promise<void>;
}

/** The menu of a person in the list of teammates. Create it in a field. */
export class TeammateCommands {
  private readonly users = inject(UsersFacade);
  private readonly administration = inject(UserAdministration);
  private readonly dialogs = inject(DialogService);
  private readonly auth = inject(AuthFacade);
  private readonly mayConvert = this.auth.hasPermission(Permission.ConvertUserToGuest);
  private readonly hasConversion = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableConvertGuestUsers);

  private readonly ownerCount = computed(
    () => this.users.internalUsers().filter((user) => user.isOwner && hasJoined(user)).length,
  );
  /** Whether the person may decide about owners. Only owners may, unless none is left. */
  private readonly mayDecide = computed(() => this.auth.currentUserIsOwner() || this.ownerCount() === 0);
  /** People for whom a command is still running. */
  readonly busyIds = new BusyIds();

  readonly actions = computed((): readonly TableRowAction<TeammateRow>[] =>
    [
      this.roleAction('toggleRole', Roles.OrgOwner),
      this.roleAction('toggleAdmin', Roles.OrgAdmin),
      ...(this.mayConvert() && this.hasConversion() ? this.conversions : []),
      this.welcome,
      this.deletion,
    ].map((action) => ({
      ...action,
      disabled: (row) => this.isBusy([row]) || action.obstacle(row) !== '',
      disabledTooltip: action.obstacle,
    })),
  );

  /** The reason why these people can't be taken from the org or from its owners. Empty if they can. */
  ownerObstacle(rows: readonly TeammateRow[]): string {
    const owners = rows.filter(({ isOwner }) => isOwner);
    if (owners.length > 0 && !this.mayDecide()) {
      return ONLY_OWNERS;
    }
    const joined = owners.filter(hasJoined).length;
    return joined > 0 && joined === this.ownerCount() ? LAST_OWNER : '';
  }

  isBusy(rows: readonly TeammateRow[]): boolean {
    return rows.some(({ id }) => this.busyIds.has(id));
  }

  ask(action: string, row: TeammateRow): void {
    const { run, ...question } = this.questionAbout(action, row);
    void this.dialogs.confirm(question, () => this.run([row], run));
  }

  /** Runs a command for some people, which shows its outcome in a toast; `then` follows only a success. */
  run(rows: readonly TeammateRow[], command: () => Promise<void>, then?: () => void): void {
    const ids = rows.map(({ id }) => id);
    void this.busyIds.during(ids, () => command().then(then, () => undefined));
  }

  private roleAction(name: string, role: 'Org Owner' | 'Org Admin') {
    const title = TITLES[role];
    return {
      name,
      label: (row: TeammateRow) => (has(row, role) ? `Remove as ${title}` : `Make ${title}`),
      icon: (row: TeammateRow) => (has(row, role) ? Prohibit_Duotone : ICONS[role]),
      obstacle: (row: TeammateRow) => {
        if (isOutsider(row)) {
          return `Guests cannot be ${title}s`;
        }
        const isForOwners = role === Roles.OrgOwner && !this.mayDecide();
        return isForOwners ? ONLY_OWNERS : this.ownerObstacle([row]);
      },
    };
  }

  private readonly conversions = [
    {
      name: 'convertToGuest',
      label: 'Convert to Guest User',
      icon: Guest_Duotone,
      obstacle: () => '',
      hidden: (row: TeammateRow) => isOutsider(row) || this.ownerObstacle([row]) !== '',
    },
    {
      name: 'convertToTeammate',
      label: 'Convert to Teammate',
      icon: Group_Duotone,
      obstacle: () => '',
      hidden: (row: TeammateRow) => !row.isGuestUser || row.isConnectedUser === true,
    },
  ];

  private readonly welcome = {
    name: 'sendWelcomeEmail',
    label: 'Send Welcome Email',
    icon: Mail_Duotone,
    obstacle: (row: TeammateRow) =>
      row.isConnectedUser ? NO_WELCOME_TO_CONNECTED : isPending(row) ? '' : WELCOME_IS_FOR_PENDING,
  };

  private readonly deletion = {
    name: 'delete',
    label: 'Delete Teammate',
    icon: Delete_Duotone,
    obstacle: (row: TeammateRow) => (row.isConnectedUser ? CONNECTED_ELSEWHERE : this.ownerObstacle([row])),
  };

  private questionAbout(action: string, row: TeammateRow): Question {
    const { id, displayName: name = row.nameWithNickname } = row;
    switch (action) {
      case 'toggleRole':
        return this.questionAboutRole(row, Roles.OrgOwner);
      case 'toggleAdmin':
        return this.questionAboutRole(row, Roles.OrgAdmin);
      case 'convertToGuest':
        return {
          title: 'Convert to Guest User',
          message:
            `Are you sure you want to convert ${name} to a guest user? Guests only have access to the spaces ` +
            'and channels they are invited to, and any organization roles will be removed.',
          dangerButton: 'Convert to Guest',
          run: () => this.administration.convertUserToGuest(id),
        };
      case 'convertToTeammate':
        return {
          title: 'Convert to Teammate',
          message:
            `Are you sure you want to convert ${name} to a teammate? They will get the same access as other ` +
            'members of your organization.',
          primaryButton: 'Convert to Teammate',
          run: () => this.administration.convertUserToTeammate(id),
        };
      case 'sendWelcomeEmail':
        return {
          title: 'Send Welcome Email',
          message: `Are you sure you want to send a welcome email to ${name}?`,
          primaryButton: 'Send',
          run: () => this.administration.sendWelcomeEmails([id]),
        };
      default:
        return {
          title: 'Delete Teammate',
          message: `Are you sure you want to remove ${name} from your team?`,
          dangerButton: 'Delete',
          run: () => this.administration.deleteUser(id),
        };
    }
  }

  /** Asks about a role. Owner and admin replace each other, so the whole list of roles is sent. */
  private questionAboutRole(row: TeammateRow, role: 'Org Owner' | 'Org Admin'): Question {
    const title = TITLES[role];
    return has(row, role)
      ? {
          title: 'Remove Role',
          message: `Are you sure you want to remove this user as an ${title}?`,
          dangerButton: `Remove as ${title}`,
          run: () => this.administration.updateUserRoles(row.id, [Roles.Member]),
        }
      : {
          title: 'Assign Role',
          message: `Are you sure you want to make this user an ${title}?`,
          primaryButton: `Make ${title}`,
          run: () => this.administration.updateUserRoles(row.id, [Roles.Member, role]),
        };
  }
}

const TITLES = { 'Org Owner': 'Organization Owner', 'Org Admin': 'Organization Admin' } as const;
const ICONS = { 'Org Owner': Crown_Duotone, 'Org Admin': Ribbon_Duotone } as const;

const has = ({ isOwner, isAdmin }: TeammateRow, role: 'Org Owner' | 'Org Admin') =>
  role === Roles.OrgOwner ? isOwner : isAdmin;
