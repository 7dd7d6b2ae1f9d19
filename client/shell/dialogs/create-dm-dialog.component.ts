import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { FormField, form, required } from '@angular/forms/signals';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { ChatSectionUtils } from '@client/chat/screen-state/chat-section-utils';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { newDirectMessage } from '@client/core/api/chat/chats-api';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { PrincipalMatches } from '@client/orgs/principals/principal-matches';
import { OrgUser } from '@client/orgs/users/org-user';
import { PERSON_FIELDS } from '@client/orgs/users/person-fields';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ChipListInputComponent } from '@client/ui-kit/chip-list/chip-list-input.component';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { ChatSection } from '@common/protocol/chat-records';

export interface CreateDmDialogData {
  /** The section from whose menu the dialog was opened. */
  readonly selectedSection?: ChatSection;
}

const MOST_MEMBERS = 8;

/** Starts a conversation with up to eight people. */
@Component({
  selector: 'halvio-create-dm-dialog',
  imports: [ChipListInputComponent, DialogComponent, FormField, SelectComponent],
  template: `
    <vyn-dialog
      mainTitle="Start a direct message"
      primaryButtonName="Start Direct Message"
      [action]="action"
      [primaryButtonDisabled]="!canCreate()"
      (primaryButtonClicked)="create()"
    >
      <div class="fields">
        <vyn-select
          label="Section"
          labelProperty="name"
          valueProperty="id"
          [menuWidth]="360"
          [options]="sections()"
          [formField]="place.sectionId"
        />
        <div>
          <p class="input-label no-description">Members</p>
          <vyn-tiptap-chip-list-input
            placeholder="Search for members"
            shouldAutoFocus
            sortBy="displayName"
            maxItemsErrorMessage="Please select between 1 and 8 users"
            [searchProperties]="searchedFields"
            [maxItems]="mostMembers"
            [items]="people()"
            [toMentionMatch]="toMentionMatch"
            [fromMentionMatch]="fromMentionMatch"
            [(selectedItems)]="members"
            (submitChips)="create()"
          />
        </div>
      </div>
    </vyn-dialog>
  `,
  styles: `
    .fields {
      display: grid;
      gap: 20px;
    }
  `,
})
export class CreateDmDialogComponent extends BasePageComponent {
  private readonly dialogData = inject<CreateDmDialogData>(MAT_DIALOG_DATA);
  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly users = inject(UsersFacade);
  private readonly connections = inject(OrgsFacade).activeExternalConnections;

  protected readonly action = new ClosingAction({ opensChat: true });
  protected readonly searchedFields = PERSON_FIELDS;
  protected readonly mostMembers = MOST_MEMBERS;
  protected readonly sections = computed(() =>
    (this.data.spaceMap().get('')?.sections ?? []).filter(
      (section) => !ChatSectionUtils.isAppsSection(section),
    ),
  );
  /** The chosen section. When a shortcut opens the dialog, sections may still be loading. */
  private readonly values = linkedSignal<readonly ChatSection[], { sectionId: string }>({
    source: this.sections,
    computation: (sections, previous) => {
      const wantedId = previous?.value.sectionId || this.dialogData.selectedSection?.id;
      const section =
        sections.find(({ id }) => id === wantedId) ??
        sections.find(ChatSectionUtils.isCatchAllDefaultSection);
      return { sectionId: section?.id ?? '' };
    },
  });
  protected readonly place = form(this.values, (path) => required(path.sectionId));

  protected readonly people = computed(() => {
    const me = this.users.currentUser();
    return this.users
      .internalUsers()
      .filter((user) => user.id !== me?.id && ChatSectionUtils.canSendUserDM(me, user, this.connections()));
  });
  protected readonly members = signal<readonly OrgUser[]>([]);
  protected readonly toMentionMatch = inject(PrincipalMatches).ofUser;
  protected readonly fromMentionMatch = ({ id }: MentionMatch) => this.users.usersMap().get(id ?? '');

  protected readonly canCreate = computed(() => {
    const count = this.members().length;
    return count >= 1 && count <= MOST_MEMBERS && this.place().valid();
  });

  protected override initializePageData(): void {
    // A toast tells of a failure.
    this.users.loadAllUsers().catch(() => undefined);
  }

  protected create(): void {
    if (this.canCreate()) {
      void this.action.run(() =>
        this.store.createChannel({
          ...newDirectMessage(this.members().map(({ id }) => id)),
          chatSectionId: this.values().sectionId,
        }),
      );
    }
  }
}
