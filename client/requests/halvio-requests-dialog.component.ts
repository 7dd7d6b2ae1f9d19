/*
 * Shows the waiting requests in a dialog and has them loaded when the page is set up. The store
 * does the loading, while the list itself is read from the shared chat state, so a request that
 * disappears there also leaves the dialog.
 */
import { Component, inject } from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { Request_Outline } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { RoleRequestType } from '@common/protocol/chat-enums';
import { HalvioRequest } from '@common/protocol/chat-records';

import { RoleRequestComponent } from './role-request.component';

/** The role requests that wait for the signed-in person's answer. */
@Component({
  selector: 'halvio-requests-dialog',
  imports: [DialogComponent, LoadStateComponent, RoleRequestComponent],
  templateUrl: './halvio-requests-dialog.component.html',
  styleUrl: './halvio-requests-dialog.component.scss',
})
export class HalvioRequestsDialogComponent extends BasePageComponent {
  private readonly store = inject(HalvioFacade);
  protected readonly requests = inject(HalvioDataState).halvioRequests;
  protected readonly icons = { Request_Outline };
  protected readonly status = this.store.halvioRequestsStatus;

  /** A newer service may send requests that this client doesn't know yet. */
  protected isRoleRequest({ request: { type } }: HalvioRequest): boolean {
    // True for giving a role as well as for taking one away. Any other type gives false, which
    // lets the template pass over requests it couldn't word correctly.
    return type === RoleRequestType.SetRoleRequest || type === RoleRequestType.RemoveRoleRequest;
  }

  protected override initializePageData(): void {
    // Not awaited, so the dialog can open before the requests have come.
    void this.store.initializeHalvioRequests();
  }
}
