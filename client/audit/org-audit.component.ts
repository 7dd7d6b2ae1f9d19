import { Component, computed, inject, input } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Audit_Fill, IconComponent } from '@client/ui-kit/icons';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';
import { TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';
import { Permission } from '@common/protocol/permission';

import { OrgAuditFilesComponent } from './files/org-audit-files.component';
import { mayReadFileAudit } from './may-read-file-audit';
import { OrgAuditSignInsComponent } from './sign-ins/org-audit-sign-ins.component';
import { AuditTab, AuditViewState } from './state/audit-view-state';

/** The page of the admin panel that tells what has happened in the org. */
@Component({
  selector: 'halvio-org-audit',
  imports: [
    IconComponent,
    OrgAuditFilesComponent,
    OrgAuditSignInsComponent,
    SwapAnimateComponent,
    SwapDirective,
    TabGroupComponent,
  ],
  template: `
    <header>
      <vyn-icon class="icon-callout icon-callout-orange" [icon]="icons.Audit_Fill" />
      <h2>Audit</h2>
    </header>
    @if (tabs().length > 1) {
      <vyn-tab-group [tabs]="tabs()" [selectedTab]="tab() ?? ''" (goTo)="choose($event)" />
    }
    <vyn-swap-animate [fillHeight]="true" [model]="tab()">
      <ng-template [vynSwap]="tab()" let-shown>
        @switch (shown) {
          @case ('SignIns') {
            <halvio-org-audit-sign-ins [rightSideBuffer]="rightSideBuffer()" />
          }
          @case ('Files') {
            <halvio-org-audit-files [rightSideBuffer]="rightSideBuffer()" />
          }
        }
      </ng-template>
    </vyn-swap-animate>
  `,
  styles: `
    @use '../orgs/admin/admin-page' as *;

    @include admin-page;

    vyn-tab-group {
      align-self: start;
    }

    vyn-swap-animate {
      flex: 1;
      min-height: 0;
    }
  `,
})
export class OrgAuditComponent {
  readonly rightSideBuffer = input.required<number>();

  private readonly view = inject(AuditViewState);
  private readonly mayReadSignIns = inject(AuthFacade).hasPermission(Permission.ReadEventLog);
  private readonly mayReadFiles = mayReadFileAudit();
  protected readonly icons = { Audit_Fill };

  protected readonly tabs = computed((): readonly { alias: AuditTab; label: string }[] => [
    ...(this.mayReadSignIns() ? [{ alias: 'SignIns' as const, label: 'Sign-ins' }] : []),
    ...(this.mayReadFiles() ? [{ alias: 'Files' as const, label: 'Files' }] : []),
  ]);
  protected readonly tab = computed(() => {
    const chosen = this.view.tab();
    return (this.tabs().find(({ alias }) => alias === chosen) ?? this.tabs()[0])?.alias;
  });

  protected choose(tab: string): void {
    this.view.tab.set(tab as AuditTab);
  }
}
