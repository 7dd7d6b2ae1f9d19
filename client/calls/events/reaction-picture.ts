import { inject } from '@angular/core';

import { LocationConfigService } from '@client/core/location/location-config.service';

/** The origin of the org's own emoji. Call it in a field: it uses `inject`. */
export const reactionPictureOrigin = () =>
  URL.parse(inject(LocationConfigService).baseApiUrl)?.origin ?? location.origin;

/**
 * The address of a reaction's picture if it may be shown. Other people name it, so only pictures of the service and
 * those in the address itself are allowed.
 */
export function safeReactionPicture(address: unknown, origin: string): string | undefined {
  if (typeof address !== 'string' || !address) {
    return undefined;
  }
  return address.startsWith('data:image/') || URL.parse(address)?.origin === origin ? address : undefined;
}
