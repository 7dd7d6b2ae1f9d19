import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';

import { TodosChatBridge } from './todos-chat-bridge';

function start() {
  const events = new Subject<object>();
  const personId = signal('ann');
  const channelMap = signal(new Map<string, object>());
  const loadChannel = vi.fn(async (_chatId: string) => undefined);
  const loadReferenceMessage = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthFacade, useValue: { currentPersonId: personId, currentUserId: personId } },
      { provide: HalvioFacade, useValue: { events, loadChannel } },
      {
        provide: HalvioDataState,
        useValue: { channelMap, referencedMessageMap: signal(new Map()), loadReferenceMessage },
      },
    ],
  });
  const bridge = TestBed.inject(TodosChatBridge);
  const unavailable = () => [...bridge.unavailableChannelIds()];
  return { bridge, events, personId, channelMap, loadChannel, loadReferenceMessage, unavailable };
}

it('asks for a chat once, and again when the person is back in it', async () => {
  const { bridge, events, loadChannel, unavailable } = start();
  void bridge.loadReferenceChannel('c');
  await bridge.loadReferenceChannel('c');
  events.next({ type: 'RemovedFromChannel', payload: { channelId: 'c' } });
  await bridge.loadReferenceChannel('c');
  expect([loadChannel.mock.calls.length, unavailable()]).toEqual([1, ['c']]);

  TestBed.inject(ServiceBus).publish('MessageReceived', {
    type: 'InternalChatMembersAdded',
    internalChatId: 'c',
    users: [{ id: 'ann' }],
  });
  await bridge.loadReferenceChannel('c');
  expect([loadChannel.mock.calls.length, unavailable()]).toEqual([2, []]);
});

it('tells nobody what the person before them could not open', () => {
  const { events, personId, unavailable } = start();
  events.next({ type: 'ChannelArchived', payload: { channelId: 'c' } });
  personId.set('ben');
  expect(unavailable()).toEqual([]);
  personId.set('ann');
  expect(unavailable()).toEqual(['c']);
});

it('reads a message only when its chat is there, so that none counts as deleted by mistake', async () => {
  const { bridge, channelMap, loadChannel, loadReferenceMessage } = start();
  await bridge.loadReferenceMessage('m', 'gone');
  expect(loadReferenceMessage).not.toHaveBeenCalled();
  loadChannel.mockImplementation(async (chatId) => void channelMap.set(new Map([[chatId, {}]])));
  await bridge.loadReferenceMessage('m', 'c');
  expect(loadReferenceMessage).toHaveBeenCalledWith('m', 'c');
});
