import { BaseApiService } from '../http/base-api.service';

/** Base of the REST clients of accounts and administration: one for each resource, beside what calls it. */
export abstract class AdminApi extends BaseApiService {
  constructor() {
    super('adminapi');
  }
}
