/*
 * Gives tests a person who signs in, acts through requests and keeps the events that reach them.
 * The helpers build on send and get, which put the org's prefix before each path. Those for
 * messages take a chat path as makeChannel returns it, so a test can create a channel and pass the
 * result straight on.
 */
import type { CallSocketMessage } from '@common/protocol/call-records';
import type { CallRoomSocketMessage } from '@common/protocol/call-room-records';
import type { ChatMessage, InternalChat } from '@common/protocol/chat-records';
import type { ChatSocketMessage } from '@common/protocol/chat-socket-events';

import { RunningService } from '../service';
import { TestCaller, signInForTest } from '../testing';

const ORG = 'api/v1/orgs/[org]';

type Heard = CallRoomSocketMessage | CallSocketMessage | ChatSocketMessage;
type EventOf<Type> = Extract<Heard, { type: Type }>;

/** Somebody at the chat: what they do goes through HTTP, what they hear comes through the socket. */
export class TestPerson {
  /**
   * Private because a person needs a finished sign-in and an open event stream, which a
   * constructor can't wait for.
   */
  private constructor(
    readonly caller: TestCaller,
    readonly heard: Heard[],
  ) {}

  static async signIn(service: RunningService, email: string, orgName?: string): Promise<TestPerson> {
    const caller = await signInForTest(service, email, orgName);
    const { events } = await caller.listen();
    // Keeps the very array that listen gave, not a copy, so whatever is added to it later is seen
    // by heardOf.
    return new TestPerson(caller, events as Heard[]);
  }

  /** Signs in people of Northwind by their first names. */
  static signInAll<const Names extends readonly string[]>(service: RunningService, ...names: Names) {
    // Promise.all keeps the order of the names, and the mapped type gives one person for each, so
    // the result can be destructured without checks for undefined.
    return Promise.all(
      names.map((name) => TestPerson.signIn(service, `${name}@northwind.example`)),
    ) as Promise<{
      [Name in keyof Names]: TestPerson;
    }>;
  }

  get userId(): string {
    return this.caller.userId;
  }

  /** The answer's status, and the id at the end of its `Location`. */
  async send(method: string, path: string, body?: unknown): Promise<{ status: number; id: string }> {
    const response = await this.caller.send(method, `${ORG}/${path}`, body);
    // A Location ending in "/spaces/42" gives "42", and a missing one gives an empty id. The
    // status is handed back for the test to judge.
    return { status: response.status, id: response.headers.get('Location')?.split('/').pop() ?? '' };
  }

  get<T>(path: string, query: Record<string, string> = {}): Promise<T> {
    const text = new URLSearchParams(query).toString();
    // An empty query gives an empty text, and so no question mark.
    return this.caller.get<T>(`${ORG}/${path}${text && `?${text}`}`);
  }

  heardOf<Type extends Heard['type']>(type: Type): EventOf<Type>[] {
    // Looks only at what has arrived so far and doesn't wait for more.
    return this.heard.filter((event): event is EventOf<Type> => event.type === type);
  }

  async makeSpace(name: string, ...members: readonly TestPerson[]): Promise<string> {
    const { id } = await this.send('POST', 'spaces', { name });
    const userIdsToAdd = members.map(({ userId }) => userId);
    await this.send('POST', `spaces/${id}/memberships`, { userIdsToAdd });
    return id;
  }

  async makeChannel(spaceId: string, fields: Partial<InternalChat> & { memberUserIds?: string[] } = {}) {
    const path = `spaces/${spaceId}/channels`;
    // The given fields come last, so they override the defaults, such as the type 'Private'.
    const { id } = await this.send('POST', path, {
      type: 'Private',
      name: 'test',
      memberUserIds: [],
      ...fields,
    });
    return `${path}/${id}`;
  }

  async post(chatPath: string, text: string, fields: Record<string, unknown> = {}) {
    return this.send('POST', `${chatPath}/messages`, {
      body: [{ type: 'TextMessageBlock', text }],
      ...fields,
    });
  }

  async newest(chatPath: string): Promise<ChatMessage> {
    // Takes the first entry, so it relies on the list starting with the latest message.
    const [message] = await this.get<ChatMessage[]>(`${chatPath}/messages`);
    if (!message) {
      throw new Error('Nothing has been written here.');
    }
    return message;
  }
}

/**
 * Turns a path from makeChannel back into the bare id: "spaces/1/channels/2" gives "2".
 */
export const idOf = (path: string) => path.split('/').pop() ?? '';
