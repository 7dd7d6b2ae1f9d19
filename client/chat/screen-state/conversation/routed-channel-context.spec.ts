import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, RouterOutlet, provideRouter, withRouterConfig } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';

import { ChannelContext } from './channel-context';
import { InMemoryChannelContext } from './in-memory-channel-context';
import { provideChannelContext } from './provide-channel-context';

let contexts: ChannelContext[] = [];

@Component({
  selector: 'app-conversation',
  template: '<router-outlet />',
  imports: [RouterOutlet],
  providers: [provideChannelContext()],
})
class ConversationPage {
  constructor() {
    contexts.push(inject(ChannelContext));
  }
}

@Component({ selector: 'app-panel', template: '' })
class PanelPage {}

@Component({ selector: 'app-view', template: '', providers: [provideChannelContext()] })
class InnerView {
  readonly context = inject(ChannelContext);
}

@Component({
  selector: 'app-pane',
  template: '<app-view />',
  imports: [InnerView],
  providers: [InMemoryChannelContext],
})
class ActivityPane {
  readonly context = inject(InMemoryChannelContext);
}

describe('the context of a conversation view', () => {
  beforeEach(() => {
    contexts = [];
    const threads = [
      { path: 'threads/:threadId', component: ConversationPage },
      { path: 'create-thread/:parentChannelId/:messageId', component: ConversationPage },
    ];
    TestBed.configureTestingModule({
      providers: [
        provideRouter(
          [
            {
              path: ':channelId',
              component: ConversationPage,
              children: [
                { path: 'members', component: PanelPage, data: { isPanel: true } },
                { path: 'threads', component: PanelPage, pathMatch: 'full', data: { isPanel: true } },
                ...threads,
              ],
            },
          ],
          withRouterConfig({ paramsInheritanceStrategy: 'emptyOnly' }),
        ),
      ],
    });
  });

  const settled = () => new Promise((resolve) => setTimeout(resolve));

  it('follows the address, and moves it', async () => {
    await RouterTestingHarness.create('/c/members');
    const router = TestBed.inject(Router);
    const channel = contexts[0] as ChannelContext;
    expect([channel.channelId(), channel.isChannelMode(), channel.activePanel()]).toEqual([
      'c',
      true,
      'members',
    ]);

    channel.openThread('t');
    await settled();
    const thread = contexts[1] as ChannelContext;
    expect(router.url).toBe('/c/threads/t');
    expect([thread.channelId(), thread.threadId(), thread.isChannelMode()]).toEqual(['c', 't', false]);
    expect(channel.activePanel()).toBeNull();
    thread.backFromThread();
    await settled();
    expect([router.url, channel.activePanel()]).toEqual(['/c/threads', 'threads']);

    channel.createThread('c', 'm');
    await settled();
    const creation = contexts.at(-1) as ChannelContext;
    expect([creation.isCreatingThread(), creation.messageId()]).toEqual([true, 'm']);
    creation.backFromThread();
    await settled();
    expect(router.url).toBe('/c/threads');

    channel.openThread('t');
    await settled();
    contexts.at(-1)?.closeThread();
    await settled();
    expect(router.url).toBe('/c');
    channel.goToChannel('d');
    await settled();
    expect(channel.channelId()).toBe('d');
  });

  it('is that of the screen around the view, where there is one', () => {
    const fixture = TestBed.createComponent(ActivityPane);
    const view = fixture.debugElement.children[0]?.componentInstance as InnerView;
    expect(view.context).toBe(fixture.componentInstance.context);
  });
});
