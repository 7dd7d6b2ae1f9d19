import { Component, computed, effect, inject, input, model, signal, untracked } from '@angular/core';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { isSameList } from '@client/core/utils/is-same-list';
import { ChipListInputComponent } from '@client/ui-kit/chip-list/chip-list-input.component';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';

import { UserGroupsFacade } from '../groups/user-groups.facade';
import { OrgsFacade } from '../org/orgs.facade';
import { OrgUser } from '../users/org-user';
import { Principal, groupPrincipal, idsAfterChange, principalKey, userPrincipal } from './principal';
import { PrincipalMatches } from './principal-matches';

/** Picks people and user groups who get a permission. */
@Component({
  selector: 'halvio-permission-principals-picker',
  imports: [ChipListInputComponent],
  template: `
    <vyn-tiptap-chip-list-input
      sortBy="displayName"
      [placeholder]="hasGroups() ? 'Search for people or groups' : 'Search for people'"
      [searchProperties]="['searchedText']"
      [items]="items()"
      [selectedItems]="chips()"
      [toMentionMatch]="toMentionMatch"
      [fromMentionMatch]="toPrincipal()"
      [readOnly]="!canEdit()"
      (selectedItemsChange)="select($event)"
    />
  `,
  styles: `
    :host {
      display: block;
      max-width: 560px;
    }
  `,
})
export class PermissionPrincipalsPickerComponent {
  readonly users = input.required<readonly OrgUser[]>();
  readonly selectedUserIds = model.required<readonly string[]>();
  readonly selectedUserGroupIds = model<readonly string[]>([]);
  readonly canEdit = input(true);

  private readonly groups = inject(UserGroupsFacade);
  private readonly orgs = inject(OrgsFacade);
  protected readonly hasGroups = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableUserGroups);

  protected readonly items = computed((): readonly Principal[] => [
    ...this.users().map(userPrincipal),
    ...(this.hasGroups() ? this.groups.sortedGroups().map(groupPrincipal) : []),
  ]);
  private readonly itemsByKey = computed(
    () => new Map(this.items().map((item) => [principalKey(item), item])),
  );

  /** The last selection, in the order in which the chips were chosen. Stored lists have people before groups. */
  private readonly chosen = signal<readonly Principal[]>([]);
  protected readonly chips = computed(() => {
    const keys = [
      ...this.selectedUserIds().map((id) => principalKey({ kind: 'User', id })),
      ...this.selectedUserGroupIds().map((id) => principalKey({ kind: 'Group', id })),
    ];
    const stored = keys.flatMap((key) => this.itemsByKey().get(key) ?? []);
    const chosen = this.chosen();
    const isTheSame = isSameList(stored.map(principalKey).sort(), chosen.map(principalKey).sort());
    return isTheSame ? chosen : stored;
  });

  protected readonly toMentionMatch = inject(PrincipalMatches).of;
  protected readonly toPrincipal = computed(() => {
    const items = this.itemsByKey();
    return ({ id = '' }: MentionMatch) => items.get(`Group:${id}`) ?? items.get(`User:${id}`);
  });

  constructor() {
    effect(() => {
      if (this.hasGroups()) {
        untracked(() => {
          // A toast reports a failure.
          this.groups.loadGroups().catch(() => undefined);
          this.orgs.ensureExternalConnectionsLoaded();
        });
      }
    });
  }

  protected select(chips: readonly Principal[]): void {
    this.chosen.set(chips);
    for (const [ids, kind] of [
      [this.selectedUserIds, 'User'],
      [this.selectedUserGroupIds, 'Group'],
    ] as const) {
      const changed = idsAfterChange(ids(), kind, this.itemsByKey(), chips);
      if (!isSameList(changed, ids())) {
        ids.set(changed);
      }
    }
  }
}
