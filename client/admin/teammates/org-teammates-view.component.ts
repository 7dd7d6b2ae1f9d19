import { Component, computed, inject, input } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { toSignal } from '@angular/core/rxjs-interop';
import { debounce, of, timer } from 'rxjs';

import { BasePageComponent } from '@client/core/facade/base-page.component';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { StringUtils } from '@client/core/utils/string-utils';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Group_Fill, IconComponent } from '@client/ui-kit/icons';
import { SelectComponent } from '@client/ui-kit/select/select.component';

import { OrgTeammatesComponent } from './org-teammates.component';
import { teammateFilters } from './teammate-rows';

/** So long after the last key a search begins. */
const SEARCH_PAUSE_MS = 200;

/** The page about the people of the org. */
@Component({
  selector: 'halvio-org-teammates-view',
  imports: [IconComponent, InputFieldDirective, OrgTeammatesComponent, ReactiveFormsModule, SelectComponent],
  templateUrl: './org-teammates-view.component.html',
  styleUrl: './org-teammates-view.component.scss',
})
export class OrgTeammatesViewComponent extends BasePageComponent {
  readonly rightSideBuffer = input.required<number>();
  readonly initialTab = input<'teammates' | 'groups'>('teammates');

  private readonly users = inject(UsersFacade);
  private readonly hasGuests = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableGuestUsers);
  protected readonly icons = { Group_Fill };

  protected readonly teammateCount = computed(() =>
    StringUtils.count(this.users.internalUsers().length, 'Teammate'),
  );

  protected readonly filterOptions = computed(() =>
    teammateFilters(this.users.internalUsers(), this.hasGuests()),
  );
  protected readonly filters = new FormControl<readonly string[]>([], { nonNullable: true });
  protected readonly selectedFilters = toSignal(this.filters.valueChanges, { initialValue: [] });

  protected readonly search = new FormControl('', { nonNullable: true });
  /** An empty field shows everybody at once. */
  protected readonly searchText = toSignal(
    this.search.valueChanges.pipe(debounce((text) => (text ? timer(SEARCH_PAUSE_MS) : of(0)))),
    { initialValue: '' },
  );

  protected override initializePageData(): void {
    void this.users.loadAllUsers();
  }
}
