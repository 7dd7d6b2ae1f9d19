import {
  Component,
  DestroyRef,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { LoadStatus } from '@client/core/facade/loader';
import { Feedback } from '@client/core/feedback/feedback';
import { ConnectionCommands } from '@client/orgs/org/connections/connection-commands';
import { ShownConnection } from '@client/orgs/org/connections/external-connection';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import {
  Audit_Fill,
  Crown_Fill,
  FileTypes_PDF,
  IconComponent,
  Lock_Duotone,
  User_Fill,
} from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';
import { OrgChoiceComponent } from '@client/ui-kit/org-choice/org-choice.component';
import { Org } from '@common/protocol/people-records';
import { Permission } from '@common/protocol/permission';

import { ExternalConnectionEstablishedAnimationComponent } from './external-connection-established-animation.component';
import { HostReviewComponent } from './host-review.component';
import { InviteStepComponent } from './invite-step.component';
import { inviteText } from './invite-texts';
import { ExternalConnectionInviteView, firstView, viewAfterIntro } from './invite-views';
import { SettingsReviewComponent } from './settings-review.component';
import { ShownInvite } from './shown-invite';
import { Terms, acceptanceOf, termsOf } from './terms';

const View = ExternalConnectionInviteView;

const ADVANTAGES = [
  {
    icon: Lock_Duotone,
    title: 'Secure Communication',
    text: 'Work in a private, dedicated space with trusted teams.',
  },
  {
    icon: FileTypes_PDF,
    title: 'Easy File Sharing',
    text: 'Share important documents with approved members instantly.',
  },
  {
    icon: Audit_Fill,
    title: 'Full Control',
    text: 'Manage messaging, file uploads, and team access effortlessly.',
  },
];

/** Leads through an invitation to connect: from the choice of an org to the agreement of both. */
@Component({
  selector: 'halvio-external-connection-invite',
  imports: [
    ButtonComponent,
    DialogComponent,
    ExternalConnectionEstablishedAnimationComponent,
    HostReviewComponent,
    IconComponent,
    InviteStepComponent,
    LoadStateComponent,
    OrgChoiceComponent,
    SettingsReviewComponent,
    SwapAnimateComponent,
    SwapDirective,
  ],
  templateUrl: './external-connection-invite.component.html',
  styleUrl: './external-connection-invite.component.scss',
})
export class ExternalConnectionInviteComponent {
  private readonly id = inject<{ externalConnectionId: string }>(MAT_DIALOG_DATA).externalConnectionId;
  private readonly handle = inject<MatDialogRef<unknown>>(MatDialogRef);
  private readonly orgsFacade = inject(OrgsFacade);
  private readonly commands = inject(ConnectionCommands);
  private readonly dialogs = inject(DialogService);
  private readonly feedback = inject(Feedback);
  private readonly auth = inject(AuthFacade);
  private readonly canApprove = this.auth.hasPermission(Permission.AcceptExternalConnection);
  protected readonly View = View;
  protected readonly advantages = ADVANTAGES;
  protected readonly icons = { Crown_Fill, User_Fill };

  /** The connection. If it ends meanwhile, its last state stays here, and the service refuses what is done with it. */
  protected readonly connection = linkedSignal<ShownConnection | undefined, ShownConnection | undefined>({
    source: () => this.orgsFacade.externalConnectionMap().get(this.id),
    computation: (connection, previous) => connection ?? previous?.value,
  });
  protected readonly status = computed(() => this.orgsFacade.connections.statusOf(this.id));
  /** Set once: later events change the texts of a view, not the view itself. */
  protected readonly currentView = signal<ExternalConnectionInviteView>(View.Loading);
  /** What the other org offers, as it was when the dialog opened. */
  protected readonly offer = signal<Terms | undefined>(undefined);

  private readonly viewer = computed(() => ({
    orgId: this.auth.currentOrgId(),
    email: this.auth.currentUserEmail(),
    canApprove: this.canApprove(),
  }));
  protected readonly nextView = computed(() => {
    const connection = this.connection();
    return connection && viewAfterIntro(connection, this.viewer());
  });

  private readonly primaryOrgs = signal<readonly Org[]>([]);
  protected readonly orgsStatus = signal<LoadStatus>('loading');
  /** An org can't be connected with itself. */
  protected readonly orgs = computed(() =>
    this.primaryOrgs().filter(({ id }) => id !== this.connection()?.orgId),
  );
  protected readonly selectedOrg = signal<Org | undefined>(undefined);
  protected readonly invitedOrgName = computed(() => {
    const { externalOrgId, externalOrg } = this.connection() ?? {};
    const own = this.primaryOrgs().find(({ id }) => id === externalOrgId);
    return (this.selectedOrg() ?? externalOrg ?? own)?.name ?? '';
  });
  protected readonly textOf = (view: ExternalConnectionInviteView) => {
    const { org, recipientOrgName = '' } = this.connection() ?? {};
    const orgs = { host: org?.name ?? '', recipient: recipientOrgName, invited: this.invitedOrgName() };
    return inviteText(view, orgs);
  };

  // Each of these steps is done once. After a failure, the dialog has to be opened again.
  protected readonly hasAssociated = signal(false);
  protected readonly hasAccepted = signal(false);
  protected readonly hasDeclined = signal(false);
  protected readonly isBusy = signal(false);

  constructor() {
    effect(() => {
      const connection = this.connection();
      if (connection && untracked(this.currentView) === View.Loading) {
        untracked(() => {
          this.offer.set(termsOf(connection));
          this.currentView.set(firstView(connection, this.viewer()));
        });
      }
    });
    const shown = inject(ShownInvite).externalConnectionId;
    shown.set(this.id);
    inject(DestroyRef).onDestroy(() => shown.set(undefined));
    if (!this.connection()) {
      this.load();
    }
    void this.orgsFacade.loadOrgs();
    void this.initOrgs();
    inject(ServiceBus)
      .on('ResetData')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.close());
  }

  protected load(): void {
    void this.orgsFacade.connections.getExternalConnection(this.id, false, false);
  }

  protected async initOrgs(): Promise<void> {
    this.orgsStatus.set('loading');
    try {
      this.primaryOrgs.set(await this.orgsFacade.getPrimaryOrgs());
      this.orgsStatus.set('there');
    } catch (error) {
      this.feedback.showError('Failed to load organizations', error);
      this.orgsStatus.set('failed');
    }
  }

  protected handleViewInvite(): void {
    const next = this.nextView();
    if (next) {
      this.currentView.set(next);
    }
  }

  protected associateOrg(): void {
    const org = this.selectedOrg();
    if (!org || this.hasAssociated()) {
      return;
    }
    this.hasAssociated.set(true);
    this.run(async () => {
      await this.commands.associateExternalConnection(this.id, org.id);
      const { orgId, canApprove } = this.viewer();
      this.currentView.set(
        org.id !== orgId ? View.NonActiveOrgSuccess : canApprove ? View.ReviewSettings : View.MemberSuccess,
      );
    });
  }

  protected acceptInvite(terms = this.offer()): void {
    if (!terms || this.hasAccepted()) {
      return;
    }
    this.hasAccepted.set(true);
    const isHost = this.connection()?.orgId === this.viewer().orgId;
    this.run(async () => {
      await this.commands.acceptExternalConnection(this.id, acceptanceOf(terms));
      this.currentView.set(isHost ? View.HostSuccess : View.AdminSuccess);
    });
  }

  protected declineInvite(): void {
    this.hasDeclined.set(true);
    void this.dialogs.confirm(
      {
        title: 'Decline Connection',
        message: 'Are you sure you want to decline this connection? This action cannot be undone.',
        dangerButton: 'Decline',
      },
      () =>
        this.run(async () => {
          await this.commands.declineExternalConnection(this.id);
          this.close();
        }),
    );
  }

  protected goToConnection(): void {
    this.orgsFacade.connections.openExternalConnection(this.id);
    this.close();
  }

  protected close(): void {
    this.handle.close();
  }

  /** Shows that something is on its way. A toast tells of a failure, and the view stays. */
  private run(action: () => Promise<void>): void {
    this.isBusy.set(true);
    action()
      .catch(() => undefined)
      .finally(() => this.isBusy.set(false));
  }
}
