import { Component, computed, inject, signal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule, Validators } from '@angular/forms';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Commands } from '@client/core/facade/commands';
import { Copies } from '@client/core/feedback/copies';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { AudienceEntry, withKnownEntries } from '@client/orgs/audience/audience-entry';
import { AudiencePickerComponent } from '@client/orgs/audience/audience-picker.component';
import { AudienceSourceRegistry, audienceOptionsOf } from '@client/orgs/audience/audience-source-registry';
import {
  editableAudienceEntries,
  isRestrictedRoom,
  readOnlyAudienceEntries,
} from '@client/orgs/audience/call-room-audience';
import { buildIdentityAvatar } from '@client/orgs/identity-avatar/identity-avatar';
import { IdentityAvatarComponent } from '@client/orgs/identity-avatar/identity-avatar.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ChoiceCard, ChoiceCardsComponent } from '@client/ui-kit/choice-list/choice-cards.component';
import { CopyBoxComponent } from '@client/ui-kit/copy-box/copy-box.component';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { SwitchComponent } from '@client/ui-kit/field/switch.component';
import {
  IconComponent,
  Lock_Outline,
  MultipleOrganizations_Outline,
  Warning_Outline,
} from '@client/ui-kit/icons';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { CallRoom } from '@common/protocol/call-room-records';

import { CallRoomFacade } from '../state/call-room.facade';
import { callRoomErrorText } from '../state/room-texts';
import { RoomForm, alternatives, changesOf, narrowingWarning, newRoomOf } from './room-changes';

const LONGEST_NAME = 100;

/** Creates a call room, or shows one to whoever may change it or only see it. */
@Component({
  selector: 'halvio-call-room-dialog',
  imports: [
    AudiencePickerComponent,
    ButtonComponent,
    ChoiceCardsComponent,
    CopyBoxComponent,
    DialogComponent,
    FocusOnShowDirective,
    IconComponent,
    IdentityAvatarComponent,
    InputFieldDirective,
    ReactiveFormsModule,
    SelectComponent,
    SwitchComponent,
  ],
  templateUrl: './call-room-dialog.component.html',
  styleUrl: './call-room-dialog.component.scss',
})
export class CallRoomDialog {
  protected readonly room = inject<{ readonly room?: CallRoom }>(MAT_DIALOG_DATA).room;
  protected readonly isReadOnly = !!this.room && !this.room.canManage;
  private readonly handle = inject<MatDialogRef<unknown>>(MatDialogRef);
  protected readonly action = new ClosingAction();
  protected readonly store = inject(CallRoomFacade);
  protected readonly links = new Copies('Failed to copy link');
  private readonly users = inject(UsersFacade);
  private readonly userId = inject(AuthFacade).currentUserId;
  private readonly source = inject(AudienceSourceRegistry).source;
  private readonly commands = new Commands();

  protected readonly icons = { Warning_Outline };
  protected readonly audiences: readonly ChoiceCard<'Everybody' | 'Some'>[] = [
    {
      value: 'Everybody',
      title: 'Anyone in your organization',
      description: 'Every member of the organization can see and join.',
      icon: MultipleOrganizations_Outline,
    },
    {
      value: 'Some',
      title: 'Only specific spaces, channels, groups or people',
      description: 'Pick any mix. The room only shows up for people who can join it.',
      icon: Lock_Outline,
    },
  ];
  protected readonly longestName = LONGEST_NAME;
  protected readonly callTypes = [
    { label: 'Video call', value: 'VideoCall' },
    { label: 'Audio call', value: 'AudioCall' },
  ] as const;

  protected readonly name = new FormControl(this.room?.name ?? '', {
    nonNullable: true,
    validators: Validators.maxLength(LONGEST_NAME),
  });
  protected readonly callType = new FormControl<CallRoom['callType']>(this.room?.callType ?? 'VideoCall', {
    nonNullable: true,
  });
  protected readonly isRestricted = signal(!!this.room && isRestrictedRoom(this.room));
  protected readonly allowVisitors = signal(this.room?.allowVisitors ?? false);
  protected readonly canAllowVisitors = this.store.isVisitorsEnabled;

  protected readonly initialSelection = this.firstSelection();
  protected readonly picked = signal(this.initialSelection);
  protected readonly hiddenCount = this.isReadOnly ? (this.room?.hiddenAudienceEntryCount ?? 0) : 0;
  private readonly audience = computed(() => (this.isRestricted() ? this.picked() : []));

  private readonly nameStatus = toSignal(this.name.statusChanges, { initialValue: this.name.status });
  protected readonly canSubmit = computed(
    () => this.nameStatus() !== 'INVALID' && (!this.isRestricted() || this.picked().length > 0),
  );
  protected readonly warning = computed(() =>
    this.room && !this.isReadOnly && this.isRestricted()
      ? narrowingWarning(this.room, this.picked())
      : undefined,
  );

  protected readonly createdRoom = signal<CallRoom | undefined>(undefined);
  /** The people for whom the new room's link is; nothing when it is for everybody. */
  protected readonly createdFor = computed(() =>
    alternatives(withKnownEntries(this.audience(), audienceOptionsOf(this.source()))),
  );
  protected readonly title = computed(() =>
    this.createdRoom()
      ? 'Call room created'
      : this.isReadOnly
        ? 'View room'
        : this.room
          ? 'Edit room'
          : 'New call room',
  );

  protected readonly creator = computed(() => {
    const id = this.room?.createdByUserId ?? '';
    const user = this.users.usersMap().get(id);
    const isDeleted = !user && this.users.attemptedUserIdsMap().has(id);
    const name = user?.displayName ?? (isDeleted ? 'Deleted User' : '');
    return {
      avatar: this.users.identityAvatarMap().get(id) ?? buildIdentityAvatar({}),
      name: id === this.userId() ? `${name} (you)` : name,
      isDeleted,
      isLoading: !user && !isDeleted,
    };
  });

  constructor() {
    untracked(this.source)?.ensureLoaded();
    if (this.room) {
      this.users.loadUsersByIds([this.room.createdByUserId]);
    }
    if (this.isReadOnly) {
      this.name.disable();
      this.callType.disable();
    }
  }

  protected submit(): void {
    if (!this.isReadOnly && this.canSubmit()) {
      const { room } = this;
      void this.action.run(() => (room ? this.save(room) : this.create()));
    }
  }

  protected async revoke(room: CallRoom): Promise<void> {
    if (await this.store.confirmAndRevoke(room)) {
      this.handle.close();
    }
  }

  protected joinNow({ id }: CallRoom): void {
    this.handle.close();
    void this.store.joinCallRoom(id);
  }

  /** The dialog stays open and shows the link. */
  private async create(): Promise<boolean> {
    const isCreated = await this.commands.works({
      send: async () => this.createdRoom.set(await this.store.createCallRoom(newRoomOf(this.form()))),
      explain: (error) =>
        isHttpErrorResponse(error) && error.status === 403
          ? "You don't have permission to create call rooms."
          : 'Could not create call room',
    });
    return isCreated && !this.createdRoom();
  }

  private async save(room: CallRoom): Promise<boolean> {
    const changes = changesOf(room, this.form());
    return (
      Object.keys(changes).length === 0 ||
      this.commands.works({
        send: () => this.store.updateCallRoom(room.id, changes),
        success: 'Call room updated',
        explain: (error) => callRoomErrorText(error, 'Could not update call room'),
      })
    );
  }

  private form(): RoomForm {
    return {
      name: this.name.value,
      callType: this.callType.value,
      audience: this.audience(),
      allowVisitors: this.canAllowVisitors() ? this.allowVisitors() : undefined,
    };
  }

  private firstSelection(): readonly AudienceEntry[] {
    const { room } = this;
    return room ? (this.isReadOnly ? readOnlyAudienceEntries(room) : editableAudienceEntries(room)) : [];
  }
}
