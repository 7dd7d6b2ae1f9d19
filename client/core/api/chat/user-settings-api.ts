import { Service } from '@angular/core';

import { GlobalHalvioUserSettings, HalvioUserSettings } from '@common/protocol/chat-records';

import { FeatureApi } from '../feature-api';

const GLOBAL_SETTINGS = 'v1/user/halvioSettings';
const ORG_SETTINGS = 'v1/orgs/[org]/user/halvioSettings';

/** The REST client of what the person chose for this org, and for all of theirs. */
@Service()
export class UserSettingsApi extends FeatureApi {
  getGlobalHalvioUserSettings(): Promise<GlobalHalvioUserSettings> {
    return this.get(GLOBAL_SETTINGS);
  }

  updateGlobalHalvioUserSettings(settings: GlobalHalvioUserSettings): Promise<unknown> {
    return this.put(GLOBAL_SETTINGS, settings);
  }

  getHalvioUserSettings(): Promise<HalvioUserSettings> {
    return this.get(ORG_SETTINGS);
  }

  updateHalvioUserSettings(settings: HalvioUserSettings): Promise<unknown> {
    return this.put(ORG_SETTINGS, settings);
  }

  /** Copies the theme that is saved for this org to the person's other orgs. */
  applyThemeToAllOrgs(): Promise<unknown> {
    return this.post(`${ORG_SETTINGS}/themes/applyToAllOrgs`, null);
  }
}
