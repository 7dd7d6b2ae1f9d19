import { Service } from '@angular/core';

import { AdminApi } from '@client/core/api/admin-api';
import { PersonSettings } from '@common/protocol/people-records';

/** The REST client of the settings that follow a person into every org. */
@Service()
export class PersonSettingsApi extends AdminApi {
  getPersonSettings(): Promise<PersonSettings> {
    return this.get('v1/person/settings');
  }

  /** Replaces the whole record: fields that are missing in it are lost. */
  updatePersonSettings(settings: PersonSettings): Promise<unknown> {
    return this.put('v1/person/settings', settings);
  }
}
