import { Component, computed, inject, linkedSignal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatDialogRef } from '@angular/material/dialog';

import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { followed } from '@client/core/forms/field-changes';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Choice, ChoiceListComponent } from '@client/ui-kit/choice-list/choice-list.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { SwitchComponent } from '@client/ui-kit/field/switch.component';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { NotificationSetting } from '@common/protocol/chat-enums';

import {
  DAYS,
  Day,
  DayHours,
  END_TIMES,
  NO_HOURS,
  NotificationForm,
  START_TIMES,
  changesOf,
  errorOf,
  formOf,
  hasTimes,
} from './notification-form';

const LEVELS: readonly Choice<NotificationSetting>[] = [
  { label: 'All Activity', value: 'AllMessages' },
  { label: 'Direct messages and mentions', value: 'MentionsAndDms' },
  { label: 'Nothing', value: 'NoMessages' },
];

/** What the person wants to be notified of in this org, and when. */
@Component({
  selector: 'halvio-global-notification-settings-dialog',
  imports: [
    ButtonComponent,
    ChoiceListComponent,
    CollapseComponent,
    DialogComponent,
    FormsModule,
    LoadStateComponent,
    SelectComponent,
    SwitchComponent,
  ],
  templateUrl: './global-notification-settings-dialog.component.html',
  styleUrl: './global-notification-settings-dialog.component.scss',
})
export class GlobalNotificationSettingsDialogComponent {
  protected readonly store = inject(HalvioFacade);
  protected readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);

  protected readonly levels = LEVELS;
  protected readonly startTimes = START_TIMES;
  protected readonly endTimes = END_TIMES;
  /**
   * The fields in which the lists of times search. Their values are left out: "9:0" would find 7:00 PM, which is
   * "19:00".
   */
  protected readonly searched = ['label'];

  protected readonly status = this.store.globalNotificationsStatus;
  private readonly stored = computed(() => formOf(this.store.globalNotificationSettings()));
  /**
   * The form. It follows the settings, which may change in another window, except where the person has changed
   * something.
   */
  protected readonly values = linkedSignal<NotificationForm, NotificationForm>({
    source: this.stored,
    computation: (now, previous) => (previous ? followed(previous.value, previous.source, now) : now),
  });
  protected readonly days = computed(() => {
    const values = this.values();
    return DAYS.map((name) => {
      const [start, end] = values[name];
      return { name, start, end, hasTimes: hasTimes(values[name]), error: errorOf(values[name]) };
    });
  });
  protected readonly isSilent = computed(() => this.days().every(({ start }) => start === NO_HOURS));
  protected readonly canSave = computed(
    () =>
      this.status() === 'there' &&
      !(this.values().customizeNotificationHours && this.days().some(({ error }) => error)),
  );

  constructor() {
    this.load();
  }

  protected load(): void {
    void this.store.loadGlobalNotificationSettings();
  }

  protected change(changes: Partial<NotificationForm>): void {
    this.values.update((values) => ({ ...values, ...changes }));
  }

  protected changeDay(day: Day, hours: DayHours): void {
    this.change({ [day]: hours });
  }

  protected save(): void {
    if (!this.canSave()) {
      return;
    }
    const changes = changesOf(this.values(), this.stored());
    if (Object.keys(changes).length > 0) {
      // A toast tells of a failure.
      this.store.updateGlobalNotificationSettings(changes).catch(() => undefined);
    }
    this.dialog.close();
  }
}
