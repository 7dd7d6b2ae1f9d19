import { HttpHeaders, HttpResponse } from '@angular/common/http';

import { ResponseHeaderUtils } from '../http/response-header-utils';
import { BrowserStorageService } from '../storage/browser-storage.service';
import { AdminApi } from './admin-api';

export const TRUSTED_LOGINS_KEY = 'trusted-logins';
const TRUSTED_LOGINS_HEADER = 'X-Trusted-Logins';

/**
 * Base of the REST clients whose requests name the device. The service lists the accounts of a device in an opaque
 * text, which the device keeps and sends back.
 */
export abstract class TrustedApi extends AdminApi {
  protected async postTrusted<T>(path: string, body: unknown): Promise<T | null> {
    const options = { headers: this.trustedLogins(), returnResponse: true } as const;
    return this.keepTrustedLogins(await this.post<T>(path, body, options));
  }

  /**
   * Belongs to all requests that a wrong password or code can fail: the service counts failures on this device apart
   * from those of strangers.
   */
  protected trustedLogins(): HttpHeaders {
    const known = BrowserStorageService.getLocalStorageItem(TRUSTED_LOGINS_KEY);
    return known && known !== 'undefined'
      ? new HttpHeaders({ [TRUSTED_LOGINS_HEADER]: known })
      : new HttpHeaders();
  }

  protected keepTrustedLogins<T>(response: HttpResponse<T>): T | null {
    const trusted = ResponseHeaderUtils.getFromHeader(response, TRUSTED_LOGINS_HEADER);
    if (trusted) {
      BrowserStorageService.setLocalStorageItem(TRUSTED_LOGINS_KEY, trusted);
    }
    return response.body;
  }
}
