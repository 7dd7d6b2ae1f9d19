import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { effect, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { Environment, environment } from '@client/core/environment/environment';
import { WindowToken } from '@client/core/environment/window-token';
import { provideFeedbackRecorder } from '@client/core/feedback/testing/feedback-recorder';
import { LoggerService } from '@client/core/logging/logger.service';
import {
  ChatMembership,
  ChatMessage,
  ChatSection,
  InternalChat,
  Space,
} from '@client/core/records/chat-records';
import { ChatSocketMessage } from '@client/core/records/chat-socket-events';
import { SocketMessage } from '@client/core/records/socket-message';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { PersonSettingsFacade } from '@client/orgs/person-settings/person-settings.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';

import { HalvioDataState } from '../state/halvio-data-state';
import { HalvioFacade } from '../store/halvio-facade';

const CHATS = 500;
const MESSAGES = 100;
const MEMBERS = 40;
const SPACES = 10;
const RUNS = 200;

const nothing = () => undefined;
const person = (id: string) =>
  ({ id, firstName: id, lastName: 'X', userType: 'Internal', isActive: true }) as const;
const memberships = Array.from({ length: MEMBERS }, (_, index) => ({
  user: person(index ? `u${index}` : 'me'),
  role: 'Contributor',
})) as unknown as ChatMembership[];
const at = (minute: number) => new Date(Date.UTC(2026, 0, 1, 0, minute)).toISOString();
const message = (chatId: string, number: number): ChatMessage => ({
  id: `${chatId}-${number}`,
  chatId,
  userId: `u${number % MEMBERS}`,
  createdDateTime: at(number),
  body: [{ type: 'TextMessageBlock', text: `Message ${number}` }],
});

const spaces = Array.from({ length: SPACES }, (_, index) => ({
  id: `s${index}`,
  name: `Space ${index}`,
  memberships,
}));
const chats = Array.from({ length: CHATS }, (_, index) => ({
  id: `c${index}`,
  name: `chat ${(index * 7919) % CHATS}`,
  type: index % 5 ? 'Private' : 'Direct',
  status: 'Active',
  ...(index % 5 && { spaceId: `s${index % SPACES}` }),
  // Each has a list of its own, as when the service sends them.
  memberships: [...memberships],
}));
const sections = [undefined, ...spaces].map((space) => ({
  id: `rest of ${space?.id}`,
  type: space ? 'Channel' : 'Dm',
  spaceId: space?.id,
  name: '',
  chatIds: [],
  isDefault: true,
  displayOrder: 0,
}));

/** Prints what one event costs on a full store, and what is worked out anew because of it. */
it('measures the chat store', { timeout: 60_000 }, async () => {
  const noMatch = () => Object.assign(new EventTarget(), { matches: false });
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideRouter([]),
      provideFeedbackRecorder(),
      { provide: environment, useValue: { uri: { apiBase: '/' } } as Environment },
      { provide: WindowToken, useValue: Object.assign(window, { matchMedia: noMatch }) },
      { provide: LoggerService, useValue: { debug: nothing, info: nothing, warn: nothing, error: nothing } },
      {
        provide: AuthFacade,
        useValue: {
          currentUserId: signal('me'),
          currentOrgId: signal('o'),
          hasPermission: () => signal(false),
        },
      },
      { provide: UsersFacade, useValue: { currentUser: signal(person('me')), loadUsersByIds: nothing } },
      {
        provide: OrgsFacade,
        useValue: {
          zibUserId: signal(undefined),
          activeExternalConnections: signal([]),
          hasEnabledOAuthApps: signal(false),
          orgsMap: signal(new Map()),
        },
      },
      {
        provide: PersonSettingsFacade,
        useValue: {
          nameDisplayPreference: signal('FullName'),
          enableReducedMotion: signal(false),
          personSettings: signal({}),
        },
      },
    ],
  });
  const http = TestBed.inject(HttpTestingController);
  const store = TestBed.inject(HalvioFacade);
  const state = TestBed.inject(HalvioDataState);
  const answer = (part: string, body: object) => http.expectOne(({ url }) => url.endsWith(part)).flush(body);

  const loading = state.initializeLeftNavData();
  answer('/muted', []);
  answer('/readinformations', []);
  answer('/spaces', spaces as unknown as Space[]);
  answer('/sections', sections as unknown as ChatSection[]);
  answer('/user/internalchats', chats as unknown as InternalChat[]);
  await loading;
  for (const { id } of chats) {
    const page = store.loadMessagesForChannel({ channelId: id, request: { items: 50 } });
    answer(
      '/messages',
      Array.from({ length: MESSAGES }, (_, index) => message(id, index)),
    );
    await page;
  }

  const runs: Record<string, number> = {};
  const watch = (name: string, read: () => unknown) =>
    TestBed.runInInjectionContext(() =>
      effect(() => {
        read();
        runs[name] = (runs[name] ?? 0) + 1;
      }),
    );
  const shownId = 'c1';
  watch('chats', state.channels);
  watch('spaces', state.spaces);
  watch('unread total', state.unreadMessagesCount);
  watch('messages of the changed chat', () => store.channelSignalState(shownId)().messages.entities);
  watch('messages of another chat', () => store.channelSignalState('c2')().messages.entities);
  TestBed.tick();

  const bus = TestBed.inject(ServiceBus);
  const results: Record<string, object> = {};
  const measure = (name: string, event: (run: number) => ChatSocketMessage) => {
    Object.keys(runs).forEach((key) => (runs[key] = 0));
    const times: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      const socketMessage = event(run) as unknown as SocketMessage;
      const start = performance.now();
      bus.publish('MessageReceived', socketMessage);
      TestBed.tick();
      times.push(performance.now() - start);
    }
    times.sort((a, b) => a - b);
    results[name] = {
      'median ms': Number(times[RUNS / 2]?.toFixed(3)),
      'slowest ms': Number(times.at(-1)?.toFixed(3)),
      'worked out anew': Object.keys(runs)
        .filter((key) => runs[key])
        .join(', '),
    };
  };
  measure('MessagePostedV2', (run) => ({
    type: 'MessagePostedV2',
    orgId: 'o',
    chatType: 'Private',
    message: message(shownId, MESSAGES + run),
  }));
  measure('reaction', (run) => ({
    type: 'TeamChatMessageReactionAdded',
    chatId: shownId,
    messageId: `${shownId}-${run % MESSAGES}`,
    principalUserId: `u${run}`,
    emoji: ':+1:',
  }));
  measure('read mark', (run) => ({
    type: 'InternalChatReadInformationUpdated',
    orgId: 'o',
    internalChatId: shownId,
    lastReadDateTime: at(run),
    unreadMessageCount: run,
    unreadMentionCount: 0,
  }));
  console.log(`${CHATS} chats, ${CHATS * MESSAGES} cached messages, ${RUNS} runs each`);
  console.table(results);
});
