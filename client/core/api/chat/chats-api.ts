/*
 * Finds, creates, changes, joins and leaves chats. Channels are changed through their space, by
 * way of channelPath, while direct messages and threads share the path CHATS and are told apart by
 * a filter on Type. The reading methods leave archived chats out through OPEN. What concerns only
 * the signed-in person goes to the user paths, and both lookups of public channels end in one
 * private method.
 */
import type { HttpContext } from '@angular/common/http';
import { Service } from '@angular/core';

import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatThreadSummary, InternalChat, MessageBlock } from '@common/protocol/chat-records';

import { GuidUtils } from '../../utils/guid-utils';
import { FeatureApi } from '../feature-api';
import { path } from '../path';
import { Resource } from '../resource';
import {
  CHATS,
  ChatReference,
  OPEN,
  OWN_CHATS,
  WITH_ACCESS,
  channelPath,
  chatPath,
  isChannel,
  spacePath,
} from './chat-paths';

/** What a new channel or direct message starts with. */
export interface NewChat {
  readonly type: ChatTypes;
  readonly name: string;
  readonly purpose?: string;
  readonly memberUserIds: readonly string[];
  readonly channelColor: number;
  /** Empty for direct messages. */
  readonly spaceId: string;
  readonly chatSectionId?: string;
}

/** A conversation with these people, after whom it is named. */
export const newDirectMessage = (memberUserIds: readonly string[]): NewChat => ({
  type: ChatTypes.Direct,
  name: 'direct',
  memberUserIds,
  channelColor: 0,
  spaceId: '',
});

export interface NewThread {
  readonly type: typeof ChatTypes.Thread;
  readonly name: string;
  readonly channelColor: number;
  readonly parentChannelId: string;
  readonly parentMessageId: string;
  /** Missing when files have to follow into the thread first. */
  readonly initialMessage?: { readonly body: readonly MessageBlock[] };
  readonly forceMessageNotification?: boolean;
}

/** The REST client of chats: channels, direct messages and threads. */
@Service()
export class ChatsApi extends FeatureApi {
  /**
   * The filter is given for get alone and reads Status ne 'Archived' and Type eq 'Direct'. A new
   * record is marked by the type in its body.
   */
  readonly directMessages: Resource<InternalChat, NewChat> = this.registerCRUDMethods<InternalChat>(CHATS, {
    get: { $filter: `${OPEN} and Type eq 'Direct'`, $expand: 'Memberships' },
  });

  readonly threads: Resource<InternalChat, NewThread> = this.registerCRUDMethods<InternalChat>(CHATS, {
    get: { $filter: `${OPEN} and Type eq 'Thread'`, $expand: 'Memberships' },
  });

  getMyChannels(context?: HttpContext): Promise<InternalChat[]> {
    // Only threads are shut out, so direct messages are in the answer too.
    const params = { $filter: `${OPEN} and Type ne 'Thread'`, $expand: WITH_ACCESS };
    return this.get(OWN_CHATS, { params, context });
  }

  getMyChannel(chatId: string): Promise<InternalChat> {
    const params = { $filter: OPEN, $expand: WITH_ACCESS };
    return this.get(path`v1/orgs/[org]/user/internalchats/${chatId}`, { params });
  }

  getPublicChannels(withMemberships = false): Promise<InternalChat[]> {
    return this.findPublicChannels('', withMemberships);
  }

  async getPublicChannel(chatId: string, withMemberships = false): Promise<InternalChat | undefined> {
    // The id becomes part of the filter's text, so it may be nothing but an id.
    if (!GuidUtils.isGuid(chatId)) {
      return undefined;
    }
    // The condition is appended to the filter as it stands, hence its leading space. An empty list
    // gives undefined.
    return (await this.findPublicChannels(` and Id eq ${chatId}`, withMemberships))[0];
  }

  createChannel(channel: NewChat): Promise<string | undefined> {
    // The space id serves the address and is sent in the body as well, since the whole record goes
    // out. The result may be undefined, so callers have to check it.
    return this.post(`${spacePath(channel.spaceId)}/channels`, channel, {
      returnLocationHeader: true,
    });
  }

  updateChannel(channel: ChatReference, change: Partial<InternalChat>): Promise<unknown> {
    // channelPath is used whatever the type, so this takes channels, not direct messages or
    // threads.
    return this.patch(channelPath(channel), change);
  }

  archiveChat(chat: ChatReference): Promise<unknown> {
    // Both the place and the last word follow the type: channel c in space s gets
    // spaces/s/channels/c/archive, direct chat d gets internalchats/d/archivechat.
    return this.post(`${chatPath(chat)}/${isChannel(chat) ? 'archive' : 'archivechat'}`, null);
  }

  hideDirectChat(chatId: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/user/internalchats/${chatId}/setVisibility`, { isVisible: false });
  }

  getThreadSummaries(chatId: string): Promise<ChatThreadSummary[]> {
    const params = { $filter: OPEN };
    return this.get(path`v1/orgs/[org]/user/internalchats/${chatId}/threadsummaries`, { params });
  }

  joinChannel(channel: ChatReference): Promise<unknown> {
    // The address names no user, so joining and leaving concern the signed-in person, with POST
    // and DELETE on one path.
    return this.post(`${channelPath(channel)}/user/membership`, null);
  }

  leaveChannel(channel: ChatReference): Promise<unknown> {
    return this.delete(`${channelPath(channel)}/user/membership`);
  }

  postUserIsTyping(chatId: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/internalchats/${chatId}/postUserTyping`, null);
  }

  private findPublicChannels(condition: string, withMemberships: boolean): Promise<InternalChat[]> {
    const $filter = `${OPEN} and Type eq 'Public'${condition}`;
    // The $expand key is left out unless memberships are wanted. Nothing is escaped here, so a
    // caller has to check what it puts into the condition.
    return this.get(CHATS, { params: withMemberships ? { $filter, $expand: 'Memberships' } : { $filter } });
  }
}
