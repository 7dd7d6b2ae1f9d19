import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { FormField, disabled, form, validate } from '@angular/forms/signals';

import { Autosave } from '@client/core/forms/autosave';
import { PermissionPrincipalsPickerComponent } from '@client/orgs/principals/permission-principals-picker.component';
import { OrgUser } from '@client/orgs/users/org-user';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { Choice, ChoiceListComponent } from '@client/ui-kit/choice-list/choice-list.component';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';

/** The people who may do something: some groups, and if they are chosen as well, single people and user groups. */
export interface PrincipalChoice<Group extends string = string> {
  readonly groups: readonly Group[];
  readonly userIds: readonly string[];
  readonly userGroupIds: readonly string[];
}

const NOBODY: PrincipalChoice<never> = { groups: [], userIds: [], userGroupIds: [] };

/** A setting of who may do something in the org, saved with each change. */
@Component({
  selector: 'halvio-principal-setting',
  imports: [ChoiceListComponent, CollapseComponent, FormField, PermissionPrincipalsPickerComponent],
  template: `
    <vyn-choice-list
      [label]="label()"
      [description]="description()"
      [multiSelect]="multiSelect()"
      [choices]="choices()"
      [formField]="fields.groups"
    />
    <vyn-collapse [isCollapsed]="!isSpecific()">
      <div class="people" role="group" [attr.aria-label]="pickerLabel()">
        <p class="input-description">{{ pickerLabel() }}</p>
        <halvio-permission-principals-picker
          [users]="users() ?? everybody()"
          [canEdit]="canEdit()"
          [selectedUserIds]="form.values().userIds"
          [selectedUserGroupIds]="form.values().userGroupIds"
          (selectedUserIdsChange)="change({ userIds: $event })"
          (selectedUserGroupIdsChange)="change({ userGroupIds: $event })"
        />
      </div>
    </vyn-collapse>
  `,
  styles: `
    :host {
      display: block;
    }

    // Aligned with the text of the choice above it.
    .people {
      padding: 4px 0 0 24px;
    }
  `,
})
export class PrincipalSettingComponent<Group extends string> {
  readonly label = input.required<string>();
  readonly description = input<string>();
  readonly pickerLabel = input.required<string>();
  readonly choices = input.required<readonly Choice<Group>[]>();
  /** The choice that lets people pick others. */
  readonly specific = input<string>('SpecificUsers');
  readonly multiSelect = input(true);
  readonly isRequired = input(false);
  readonly canEdit = input(true);
  /** The people who can be picked; by default everybody in the org. */
  readonly users = input<readonly OrgUser[]>();
  readonly stored = input.required<PrincipalChoice<Group>>();
  readonly save = input.required<(choice: PrincipalChoice<Group>) => Promise<void>>();

  private readonly people = inject(UsersFacade);
  protected readonly everybody = this.people.internalUsers;

  /**
   * The last choice of people. The org forgets it while another choice counts; here it stays, for when it is wanted
   * again.
   */
  private readonly remembered = linkedSignal<PrincipalChoice<Group>, PrincipalChoice<Group>>({
    source: this.stored,
    computation: (stored, previous) =>
      previous && !stored.groups.some((group) => group === this.specific())
        ? { ...previous.value, groups: stored.groups }
        : stored,
  });

  protected readonly form: Autosave<PrincipalChoice<Group>> = new Autosave<PrincipalChoice<Group>>({
    blank: NOBODY,
    stored: this.remembered,
    save: (_changes, choice) => this.save()(choice),
    // Saved at once, since people and groups that are picked together come together.
    pause: () => 0,
    invalid: (): readonly 'groups'[] => (this.fields.groups().invalid() ? ['groups'] : []),
  });
  protected readonly fields = form(this.form.values, (path) => {
    disabled(path.groups, () => !this.canEdit());
    validate(path.groups, ({ value }) =>
      this.isRequired() && !value().length ? { kind: 'required' } : undefined,
    );
  });
  protected readonly isSpecific = computed(() =>
    this.form.values().groups.some((group) => group === this.specific()),
  );

  constructor() {
    void this.people.loadAllUsers();
  }

  protected change(changes: Partial<PrincipalChoice<Group>>): void {
    this.form.values.update((values) => ({ ...values, ...changes }));
  }
}
