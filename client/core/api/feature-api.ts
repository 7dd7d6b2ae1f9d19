import { BaseApiService } from '../http/base-api.service';

/** Base of the REST clients of the features: one for each resource. Messages and their files speak version 2. */
export abstract class FeatureApi extends BaseApiService {
  constructor() {
    super('api');
  }
}
