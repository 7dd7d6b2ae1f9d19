/*
 * Adds sounds to the call settings of the base class: they are read from the user's data and
 * changed by publishing an event on the bus. Devices, theme and background stay with the base
 * class, which both overrides call.
 */
import { Service, inject } from '@angular/core';

import { CallUserSettings } from '@client/chat/screen-state/call-settings-events';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ServiceBus } from '@client/core/bus/service-bus';
import { ALL_CALL_SOUNDS } from '@common/sounds/call-sounds';

import { CallFilter } from '../state/choices/call-filter';
import { CallChoices } from './call-choices';
import { CallSettings } from './call-settings.service';

/**
 * One shared object, used while the user has no sound settings. As `choices` returns the same
 * object each time, passing it back unchanged counts as no change in `updateCallSettings`.
 */
const ALL_SOUNDS: CallUserSettings = {
  desktopSoundConfig: ALL_CALL_SOUNDS,
  mobileSoundConfig: ALL_CALL_SOUNDS,
};

/** The settings of calls for people with an account, in which their sounds are kept. */
@Service()
export class MemberCallSettings extends CallSettings {
  private readonly data = inject(HalvioDataState);
  private readonly bus = inject(ServiceBus);

  /** Call this before the choices are shown outside of a call. */
  readonly recallBackground = inject(CallFilter).recall;

  override choices(): CallChoices {
    return {
      ...super.choices(),
      callUserSettings: this.data.globalHalvioUserSettings().callUserSettings ?? ALL_SOUNDS,
    };
  }

  override async updateCallSettings(choices: CallChoices): Promise<void> {
    const { callUserSettings } = choices;
    // Compares by reference, so a changed setting has to come as a new object. The event goes out
    // before the devices are changed, and so even if one of them fails.
    if (callUserSettings && callUserSettings !== this.choices().callUserSettings) {
      this.bus.publish('CallUserSettingsUpdated', callUserSettings);
    }
    await super.updateCallSettings(choices);
  }
}
