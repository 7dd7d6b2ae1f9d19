import { Service } from '@angular/core';

import { FeatureApi } from '@client/core/api/feature-api';
import { path } from '@client/core/api/path';
import { whereAbsenceIsUsual } from '@client/core/http/absence-context';
import { CallBackground } from '@common/protocol/call-records';

/** The path of the person's own picture, which belongs to no org. */
const OWN = 'v1/user/calls/backgroundImage';
const OF_ORG = 'v1/orgs/[org]/calls/backgroundImages';

/** The REST client of the pictures that people put behind themselves in calls. */
@Service()
export class CallBackgroundsApi extends FeatureApi {
  getUserBackgroundImage(): Promise<CallBackground> {
    return this.get(OWN, { context: whereAbsenceIsUsual() });
  }

  /** Takes the picture as a data URL, and replaces the one before. */
  uploadUserBackgroundImage(imageData: string, name: string): Promise<string | undefined> {
    return this.post(OWN, { imageData, name }, { returnLocationHeader: true });
  }

  deleteUserBackgroundImage(): Promise<void> {
    return this.delete(OWN);
  }

  getUserBackgroundImageThumbnail(): Promise<string> {
    return this.getImageAsDataUrl(`${OWN}/thumbnail`);
  }

  /** Gives an object URL, which the caller has to revoke. */
  getUserBackgroundImageFullSize(): Promise<string> {
    return this.getImage(`${OWN}/image`);
  }

  getBackgroundImages(): Promise<readonly CallBackground[]> {
    return this.get(OF_ORG);
  }

  uploadBackgroundImage(imageData: string, name: string): Promise<string | undefined> {
    return this.post(OF_ORG, { imageData, name }, { returnLocationHeader: true });
  }

  deleteBackgroundImage(imageId: string): Promise<void> {
    return this.delete(OF_ORG + path`/${imageId}`);
  }

  getBackgroundImageThumbnail(imageId: string): Promise<string> {
    return this.getImageAsDataUrl(OF_ORG + path`/${imageId}/thumbnail`);
  }

  /** Gives an object URL, which the caller has to revoke. */
  getBackgroundImageFullSize(imageId: string): Promise<string> {
    return this.getImage(OF_ORG + path`/${imageId}/image`);
  }
}
