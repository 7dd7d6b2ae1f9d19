import { inject } from '@angular/core';

import { LocationConfigService } from '@client/core/location/location-config.service';

/** Where the org's own emoji lie. Call it in a field: it uses `inject`. */
export const reactionPictureOrigin = () =>
  URL.parse(inject(LocationConfigService).baseApiUrl)?.origin ?? location.origin;

/** Other people name the picture of a reaction: only the service's own and those in the address itself are shown. */
export function safeReactionPicture(address: unknown, origin: string): string | undefined {
  if (typeof address !== 'string' || !address) {
    return undefined;
  }
  return address.startsWith('data:image/') || URL.parse(address)?.origin === origin ? address : undefined;
}
