import { CdkDrag, CdkDragDrop, CdkDragHandle, CdkDragPlaceholder, CdkDropList } from '@angular/cdk/drag-drop';
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { PersonSettingsFacade } from '@client/orgs/person-settings/person-settings.facade';
import { OrgLogoComponent } from '@client/ui-kit/avatar/org-logo.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { KeepFocusDirective } from '@client/ui-kit/field/keep-focus.directive';
import { DragKeysDirective } from '@client/ui-kit/scroll/drag-keys.directive';
import { Grab, Pin_Fill, Pin_Outline } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';

import { MAX_PINNED_ORGS, movePinned, orgRows, withPinned } from './org-rows';

/** All orgs of the person. They pin some of them at the top and go to the others. */
@Component({
  selector: 'halvio-my-orgs',
  imports: [
    ButtonComponent,
    CdkDrag,
    CdkDragHandle,
    CdkDragPlaceholder,
    CdkDropList,
    FocusOnShowDirective,
    InputFieldDirective,
    LoadStateComponent,
    MatTooltip,
    DragKeysDirective,
    NgTemplateOutlet,
    OrgLogoComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './my-orgs.component.html',
  styleUrl: './my-orgs.component.scss',
  hostDirectives: [KeepFocusDirective],
})
export class MyOrgsComponent {
  private readonly orgs = inject(OrgsFacade);
  private readonly auth = inject(AuthFacade);
  private readonly data = inject(HalvioDataState);
  private readonly person = inject(PersonSettingsFacade);

  protected readonly icons = { Grab, Pin_Fill, Pin_Outline };
  protected readonly currentOrgId = this.auth.currentOrgId;

  /**
   * Waits for the pinned orgs as well. Without them, the rows would jump when these arrive, and pinning would forget
   * them.
   */
  private readonly statuses = computed(() => [this.orgs.orgsStatus(), this.person.status()]);
  protected readonly isThere = computed(() => this.statuses().every((status) => status === 'there'));
  protected readonly hasFailed = computed(() => this.statuses().includes('failed'));

  protected readonly searchText = signal('');
  private readonly pinnedIds = computed(() => this.person.personSettings().pinnedOrgs ?? []);
  protected readonly rows = computed(() =>
    orgRows(
      {
        orgs: this.orgs.orgs(),
        pinnedIds: this.pinnedIds(),
        unreads: this.data.externalUnreadMap(),
        lastLogins: this.auth.orgLastLoginMap(),
      },
      this.searchText(),
    ),
  );
  protected readonly canPinMore = computed(() => this.pinnedIds().length < MAX_PINNED_ORGS);

  constructor() {
    void this.orgs.initializeRightNavData();
  }

  protected load(): void {
    void this.orgs.loadOrgs();
    void this.person.loadPersonSettings();
  }

  protected switchOrg(orgId: string): void {
    this.orgs.switchOrgs(orgId);
  }

  protected pinOrg(orgId: string): void {
    if (withPinned(this.pinnedIds(), orgId) !== this.pinnedIds()) {
      this.store((ids) => withPinned(ids, orgId), 'Pinned Organization');
    }
  }

  protected unpinOrg(orgId: string): void {
    this.store((ids) => ids.filter((id) => id !== orgId), 'Unpinned Organization');
  }

  protected handleReorderPinned({ item, currentIndex }: CdkDragDrop<unknown, unknown, string>): void {
    const shownIds = this.rows().pinned.map(({ org }) => org.id);
    const move = (ids: readonly string[]) => movePinned(ids, shownIds, item.data, currentIndex);
    if (move(this.pinnedIds()) !== this.pinnedIds()) {
      this.store(move, 'Reordered Organizations');
    }
  }

  private store(change: (ids: readonly string[]) => readonly string[], successMessage: string): void {
    this.person
      .updatePersonSettings(({ pinnedOrgs }) => ({ pinnedOrgs: change(pinnedOrgs ?? []) }), successMessage)
      // A toast tells of a failure, and the rows go back.
      .catch(() => undefined);
  }
}
