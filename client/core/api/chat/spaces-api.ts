import { Service } from '@angular/core';

import { Space } from '@common/protocol/chat-records';

import { FeatureApi } from '../feature-api';
import { path } from '../path';
import { Resource } from '../resource';
import { OPEN, WITH_ACCESS, spacePath } from './chat-paths';

export interface NewSpace {
  readonly name: string;
  readonly purpose?: string;
  readonly iconColor?: number;
  readonly iconEmoji?: string;
  /** The cropped image in base64, in place of colour and emoji. */
  readonly iconImageData?: string;
  readonly isMandatory?: boolean;
  readonly autoMembership?: boolean;
}

/** The REST client of spaces, with their pictures. */
@Service()
export class SpacesApi extends FeatureApi {
  readonly spaces: Resource<Space, NewSpace> = this.registerCRUDMethods<Space>('v1/orgs/[org]/spaces', {
    get: { $filter: OPEN, $expand: WITH_ACCESS },
    getById: { $filter: OPEN, $expand: WITH_ACCESS },
  });

  archiveSpace(spaceId: string): Promise<unknown> {
    return this.post(`${spacePath(spaceId)}/archive`, null);
  }

  /** An object URL, which the caller has to revoke. */
  getSpaceIcon(spaceId: string, version: number): Promise<string> {
    return this.getImage(spacePath(spaceId) + path`/icon?version=${version}`);
  }

  /** `imageData`: the cropped image in base64. */
  updateSpaceIcon(spaceId: string, imageData: string): Promise<unknown> {
    return this.post(`${spacePath(spaceId)}/icon`, { imageData });
  }

  deleteSpaceIcon(spaceId: string): Promise<unknown> {
    return this.delete(`${spacePath(spaceId)}/icon`);
  }
}
