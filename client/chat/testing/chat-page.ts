import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { Environment, environment } from '@client/core/environment/environment';
import { WindowToken } from '@client/core/environment/window-token';
import { provideFeedbackRecorder } from '@client/core/feedback/testing/feedback-recorder';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { LoggerService } from '@client/core/logging/logger.service';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { PersonSettingsFacade } from '@client/orgs/person-settings/person-settings.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { CallSocketMessage } from '@common/protocol/call-records';
import { ChatMembership, ChatSection, InternalChat, Space } from '@common/protocol/chat-records';
import { ChatSocketMessage } from '@common/protocol/chat-socket-events';
import { User } from '@common/protocol/people-records';
import { SocketMessage } from '@common/protocol/socket-message';

import { HalvioFacade } from '../store/halvio-facade';

const nothing = () => undefined;

export const person = (id: string, fields: Partial<User> = {}): User => ({
  id,
  firstName: id,
  userType: 'Internal',
  isActive: true,
  ...fields,
});
export const member = (id: string, fields: Partial<ChatMembership> = {}): ChatMembership => ({
  user: person(id),
  internalChatId: '',
  role: 'Contributor',
  ...fields,
});

export interface LeftBar {
  readonly spaces?: readonly Partial<Space>[];
  readonly sections?: readonly Partial<ChatSection>[];
  readonly chats: readonly Partial<InternalChat>[];
}

/** The chat store of the person "me" in the org "org"; the test itself plays the service. */
export class ChatPage {
  readonly loadUsersByIds = vi.fn();
  readonly mayReadChats = signal(false);
  readonly http: HttpTestingController;
  readonly store: HalvioFacade;
  private readonly bus: ServiceBus;

  constructor() {
    const noMatch = () => Object.assign(new EventTarget(), { matches: false });
    const me = person('me');
    vi.stubGlobal('matchMedia', noMatch);
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideRouter([]),
        provideFeedbackRecorder(),
        { provide: environment, useValue: { uri: { apiBase: '/' } } as Environment },
        { provide: WindowToken, useValue: window },
        { provide: LaunchDarklyFacade, useValue: { hasFlag: () => signal(true) } },
        {
          provide: LoggerService,
          useValue: { debug: nothing, info: nothing, warn: nothing, error: nothing },
        },
        {
          provide: AuthFacade,
          useValue: {
            currentUserId: signal('me'),
            currentPersonId: signal('me'),
            currentOrgId: signal('org'),
            hasPermission: () => this.mayReadChats,
          },
        },
        {
          provide: UsersFacade,
          useValue: {
            currentUser: signal(me),
            usersMap: signal(new Map([[me.id, me]])),
            loadUsersByIds: this.loadUsersByIds,
          },
        },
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
    this.http = TestBed.inject(HttpTestingController);
    this.store = TestBed.inject(HalvioFacade);
    this.bus = TestBed.inject(ServiceBus);
  }

  async load({ spaces = [], sections = [], chats }: LeftBar): Promise<void> {
    const loading = this.store.initializeLeftNavData();
    this.answer('/muted', []);
    this.answer('/readinformations', []);
    this.answer('/spaces', spaces);
    this.answer('/sections', sections);
    this.answer('/user/internalchats', chats);
    await loading;
  }

  /** Answers the one request whose address ends like this. Returns its body. */
  answer(end: string, body: object): unknown {
    const waiting = this.http.expectOne(({ url }) => url.endsWith(end));
    waiting.flush(body);
    return waiting.request.body;
  }

  /** Plays the end of a gap in the live connection. */
  comeBackOnline(): void {
    this.bus.publish('BackOnline');
  }

  hear(message: ChatSocketMessage | CallSocketMessage): void {
    this.bus.publish('MessageReceived', message as unknown as SocketMessage);
  }
}
