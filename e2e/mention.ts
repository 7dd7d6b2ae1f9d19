import type { InternalChat } from '../client/core/records/chat-records';
import type { RunningService } from '../service/service';
import { signInForTest } from '../service/testing';
import { expect } from './fixtures';

const API = 'api/v1/orgs/[org]';

/** Somebody writes to somebody else in a channel. */
export async function mention(service: RunningService, author: string, reader: string, channelName: string) {
  const caller = await signInForTest(service, `${author}@northwind.example`);
  const { userId } = await signInForTest(service, `${reader}@northwind.example`);
  const chats = await caller.get<InternalChat[]>(`${API}/user/internalchats`);
  const chat = chats.find(({ name }) => name === channelName);
  const path = `${API}/spaces/${chat?.spaceId}/channels/${chat?.id}/messages`;
  const body = [{ type: 'TextMessageBlock', text: `<@${userId}|you>, have you seen this?` }];
  expect((await caller.send('POST', path, { body })).ok).toBe(true);
}
