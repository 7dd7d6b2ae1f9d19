import { Service } from '@angular/core';

import { ConversationKind } from '@common/protocol/chat-enums';
import { ChatSection } from '@common/protocol/chat-records';

import { FeatureApi } from '../feature-api';
import { Resource } from '../resource';

export interface NewSection {
  readonly name: string;
  readonly type: ConversationKind;
  readonly spaceId?: string;
}

const SECTIONS = 'v1/orgs/[org]/user/internalchats/sections';

/** The REST client of the sections in the person's own left bar. */
@Service()
export class SectionsApi extends FeatureApi {
  readonly sections: Resource<ChatSection, NewSection> = this.registerCRUDMethods<ChatSection>(SECTIONS);

  /** `spaceId` is left out for sections of direct messages. */
  reorderSections(
    sectionType: ConversationKind,
    sectionIds: readonly string[],
    spaceId?: string,
  ): Promise<unknown> {
    return this.post(`${SECTIONS}/reorder`, { sectionType, sectionIds, spaceId });
  }
}
