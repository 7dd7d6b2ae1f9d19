import { Component, DestroyRef, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { LoggerService } from '@client/core/logging/logger.service';
import { GuidUtils } from '@client/core/utils/guid-utils';
import { ConnectionCommands } from '@client/orgs/org/connections/connection-commands';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { Timers } from '@client/ui-kit/alerts/timers';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { inviteOpener } from './load-invite';

/** The time after which the dialog covers the page. */
const MOVE_ON_MS = 1000;

/**
 * The page for somebody who has signed in through an invitation. It ties the invitation to the org that they have
 * chosen.
 */
@Component({
  selector: 'halvio-external-connection-association',
  imports: [LoaderComponent],
  template: `
    <div role="status">
      <vyn-loader />
      Associating Connection
    </div>
  `,
  styles: `
    div {
      position: fixed;
      inset: 0;
      z-index: 100;
      display: flex;
      flex-direction: column;
      gap: 16px;
      align-items: center;
      justify-content: center;
      background: var(--color-surface-background);
      color: var(--color-text-secondary);
    }
  `,
})
export class ExternalConnectionAssociationComponent {
  private readonly route = inject(ActivatedRoute);
  private readonly router = inject(Router);
  private readonly auth = inject(AuthFacade);
  private readonly data = inject(HalvioDataState);
  private readonly connections = inject(OrgsFacade).connections;
  private readonly commands = inject(ConnectionCommands);
  private readonly logger = inject(LoggerService);
  private readonly page = inject(DestroyRef);
  private readonly openInvite = inviteOpener();
  private readonly timers = new Timers();

  constructor() {
    // The router hasn't finished the navigation to this page yet.
    this.timers.after(0, () => void this.associateConnectionAndOpenDialog());
  }

  private async associateConnectionAndOpenDialog(): Promise<void> {
    const id = this.route.snapshot.paramMap.get('externalConnectionId') ?? '';
    const orgId = this.auth.currentOrgId();
    if (!GuidUtils.isGuid(id) || !orgId) {
      this.logger.error('Cannot find external connection id');
      this.moveOn('/');
      return;
    }
    try {
      await this.commands.associateExternalConnection(id, orgId);
    } catch (error) {
      // The invitation may have been taken before. The dialog then shows how far it is.
      this.logger.error('Failed to associate external connection', error);
    }
    const isThere = await this.connections.getExternalConnection(id);
    if (this.page.destroyed) {
      return;
    }
    const next = this.data.initialChannel()?.id ?? '/';
    if (isThere) {
      this.openInvite(id);
      this.timers.after(MOVE_ON_MS, () => this.moveOn(next));
    } else {
      this.moveOn(next);
    }
  }

  private moveOn(path: string): void {
    void this.router.navigate(['/', ...(path === '/' ? [] : [path])], { replaceUrl: true });
  }
}
