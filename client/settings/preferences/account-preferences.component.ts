import { Component, computed, inject, linkedSignal } from '@angular/core';
import { FormsModule } from '@angular/forms';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { PersonSettingsFacade } from '@client/orgs/person-settings/person-settings.facade';
import { SampleMessageComponent } from '@client/orgs/sample-message/sample-message.component';
import { Choice, ChoiceListComponent } from '@client/ui-kit/choice-list/choice-list.component';
import { SwitchComponent } from '@client/ui-kit/field/switch.component';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { ArrowUpBehavior, NameDisplayPreference, PersonSettings } from '@common/protocol/people-records';

import { PinnedEmojisSettingComponent } from './pinned-emojis/pinned-emojis-setting.component';
import { TimeZoneOption, ownTimeZone, timeZoneOptions } from './time-zones';

const NEVER = 0;
const HIDING_TIMES: readonly Choice<number>[] = [
  { label: 'Never', value: NEVER },
  ...[7, 14, 30, 60, 90].map((days) => ({ label: `${days} days`, value: days })),
];
const NAMES: readonly Choice<NameDisplayPreference>[] = [
  { label: 'Full names', value: 'FullName' },
  { label: 'Nicknames', value: 'Nickname' },
];
const ARROW_UP: readonly Choice<ArrowUpBehavior>[] = [
  { label: 'Edit my last message', value: 'Edit' },
  { label: 'Focus on the last message', value: 'Focus' },
];

interface ChosenTimeZone {
  readonly isAutomatic: boolean;
  readonly timeZone: string;
}

/** The page of the account settings with what holds in all orgs of the person. Each change is saved at once. */
@Component({
  selector: 'halvio-account-preferences',
  imports: [
    ChoiceListComponent,
    FadeComponent,
    FormsModule,
    PinnedEmojisSettingComponent,
    SampleMessageComponent,
    SelectComponent,
    SwitchComponent,
  ],
  templateUrl: './account-preferences.component.html',
  styleUrl: './account-preferences.component.scss',
})
export class AccountPreferencesComponent {
  protected readonly person = inject(PersonSettingsFacade);
  protected readonly hasTodos = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableTodos);

  protected readonly hidingTimes = HIDING_TIMES;
  protected readonly names = NAMES;
  protected readonly arrowUp = ARROW_UP;
  protected readonly hidingTime = computed(() => this.person.autoHideInactiveDmsDays() ?? NEVER);
  /** Naming all time zones takes a while, so it waits until the person wants to choose one. */
  protected readonly timeZones = linkedSignal<ChosenTimeZone, readonly TimeZoneOption[]>({
    source: () => ({ isAutomatic: this.person.autoDetectTimezone(), timeZone: this.person.timezone() }),
    computation: ({ isAutomatic, timeZone }, previous) => {
      const known = previous?.value ?? [];
      return isAutomatic || known.some(({ id }) => id === timeZone)
        ? known
        : timeZoneOptions([ownTimeZone(), timeZone]);
    },
  });

  protected hideAfter(days: number): void {
    this.save({ autoHideInactiveDmsDays: days === NEVER ? null : days }, 'Auto-hide preference updated');
  }

  protected detectTimeZone(autoDetectTimezone: boolean): void {
    this.save(
      { autoDetectTimezone, ...(autoDetectTimezone && { timezone: ownTimeZone() }) },
      'Timezone preference updated',
    );
  }

  protected save(changes: PersonSettings, successMessage: string): void {
    // A toast tells of a failure, and the control goes back.
    this.person.updatePersonSettings(changes, successMessage).catch(() => undefined);
  }
}
