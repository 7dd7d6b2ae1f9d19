import { Service } from '@angular/core';

import { ExternalUnread, ReadInformationResponse } from '@common/protocol/chat-records';

import { FeatureApi } from '../feature-api';
import { path } from '../path';
import { OWN_CHATS } from './chat-paths';

/** The REST client of read marks, and of what is unread. */
@Service()
export class ReadingApi extends FeatureApi {
  /** A time before the present mark makes the later messages unread again. */
  setLastReadTimestamp(chatId: string, lastReadDateTime: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/internalchats/${chatId}/setLastReadTimestamp`, { lastReadDateTime });
  }

  markChannelAsRead(chatId: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/user/internalchats/${chatId}/markAllRead`, null);
  }

  markAllChannelsAsRead(): Promise<unknown> {
    return this.post(`${OWN_CHATS}/markAllRead`, null);
  }

  getReadInformations(): Promise<ReadInformationResponse[]> {
    return this.get(`${OWN_CHATS}/readinformations`);
  }

  getChannelReadInformations(chatId: string): Promise<ReadInformationResponse> {
    return this.get(path`v1/orgs/[org]/user/internalchats/${chatId}/readinformations`);
  }

  /** One entry for each other org of the person. */
  getAllExternalUnreads(): Promise<ExternalUnread[]> {
    return this.get('v1/orgs/[org]/user/externalUnreads');
  }

  getExternalUnreads(externalOrgId: string): Promise<ExternalUnread> {
    return this.get('v1/orgs/[org]/user/externalUnreads', { params: { externalOrgId } });
  }
}
