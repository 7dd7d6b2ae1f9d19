import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { WindowToken } from '@client/core/environment/window-token';
import { Features } from '@client/core/features/features';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { Senders } from '@client/core/http/senders';
import { ChatMessage } from '@common/protocol/chat-records';

import { EnclosureKind } from '../../composer/enclosures/enclosure-kind';
import { textBody } from './outgoing-messages';
import { Sending } from './sending';
import { ShownConversation } from './shown-conversation';
import { ChannelContext } from '../../screen-state/conversation/channel-context';
import { MessageDraftService } from '../../screen-state/drafts/message-draft.service';
import { HalvioDataState } from '../../screen-state/halvio-data-state';

/** A small made-up enclosure whose value is decided when it is sent. */
const dice: EnclosureKind<number> = {
  order: 10,
  kind: 'die',
  load: () => Promise.reject(new Error('Nobody looks.')),
  nameOf: (sides) => `Die with ${sides} sides`,
  partsOf: (all, chatId) => Promise.resolve({ fileIds: all.map((sides) => `${chatId}-d${sides}`) }),
};
const die = (sides: number) => ({ id: `${sides}`, kind: 'die', content: sides });

function openView() {
  const draftKey = signal('c');
  const messages = signal<readonly Partial<ChatMessage>[]>([]);
  const postMessage = vi.fn(() => Promise.resolve());
  const createThread = vi.fn(() => Promise.resolve('t'));
  TestBed.configureTestingModule({
    providers: [
      {
        provide: AuthFacade,
        useValue: {
          currentUserId: signal('ann'),
          currentPersonId: signal('ann'),
          currentOrgId: signal('northwind'),
        },
      },
      { provide: WindowToken, useValue: window },
      { provide: LaunchDarklyFacade, useValue: {} },
      {
        provide: Senders,
        useValue: {
          fixed: () => (request: () => unknown) => request(),
          current: () => ({ userId: 'ann' }),
        },
      },
      { provide: ChannelContext, useValue: { openThread: () => Promise.resolve(draftKey.set('t')) } },
      {
        provide: ShownConversation,
        useValue: { draftKey, messages, parentChannelId: signal('c'), parentMessageId: signal('m') },
      },
      { provide: HalvioDataState, useValue: { postMessage, createThread, newestKnownTime: () => '' } },
    ],
  });
  TestBed.inject(Features).use([{ enclosures: [dice] }]);
  const drafts = TestBed.inject(MessageDraftService);
  return {
    draftKey,
    messages,
    postMessage,
    createThread,
    drafts,
    sending: TestBed.runInInjectionContext(() => new Sending()),
  };
}

beforeEach(() => localStorage.clear());

it('what is enclosed leaves with the text, and comes back with it in front of what was added since', async () => {
  const { drafts, postMessage, sending } = openView();
  const draft = drafts.of('c');
  draft.enclose(die(6));
  postMessage.mockImplementationOnce(() => {
    draft.enclose(die(20));
    return Promise.reject(new Error('offline'));
  });
  const sent = sending.send('c', '');
  expect(draft.enclosures()).toEqual([]);
  await sent;
  expect(draft.enclosures()).toEqual([die(6), die(20)]);

  await sending.send('c', 'Your turn');
  const body = [{ type: 'TextMessageBlock', text: 'Your turn' }];
  const fileIds = ['c-d6', 'c-d20'];
  expect(postMessage).toHaveBeenLastCalledWith(
    expect.objectContaining({ chatId: 'c', message: expect.objectContaining({ body, fileIds }) }),
  );
  expect(draft.isEmpty).toBe(true);
});

it('follows into the thread that it starts, and so does what was added meanwhile', async () => {
  const { draftKey, drafts, postMessage, createThread, sending } = openView();
  draftKey.set('m');
  TestBed.tick();
  drafts.of('m').enclose(die(6));
  expect(drafts.within(new Set(['c']))).toContain(drafts.of('m'));
  createThread.mockImplementationOnce(() => {
    drafts.of('m').enclose(die(20));
    return Promise.resolve('t');
  });
  await sending.createThread({ name: 'Dice', parentChannelId: 'c', parentMessageId: 'm' }, 'Your turn');
  expect(createThread).toHaveBeenCalledWith(
    { parentChannelId: 'c', parentMessageId: 'm', name: 'Dice' },
    undefined,
  );
  expect(postMessage).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ chatId: 't', message: expect.objectContaining({ fileIds: ['t-d6'] }) }),
  );
  expect(drafts.of('t').enclosures()).toEqual([die(20)]);
});

it('sends into a new thread what was written before it existed, or gives all of it back', async () => {
  const { drafts, postMessage, createThread, sending } = openView();
  const writeAll = () =>
    Promise.all(
      ['First', 'Second', 'Third'].map((text) =>
        sending.createThread({ name: 'Dice', parentChannelId: 'c', parentMessageId: 'm' }, text),
      ),
    );
  createThread.mockRejectedValueOnce(new Error('offline'));
  await writeAll();
  expect(drafts.getMessageDraft('m')).toBe('First\n\nSecond\n\nThird');
  expect(postMessage).not.toHaveBeenCalled();

  drafts.of('m').takeOut();
  await writeAll();
  expect(createThread).toHaveBeenCalledTimes(2);
  const sent = (text: string) => [
    expect.objectContaining({ chatId: 't', message: expect.objectContaining({ body: textBody(text) }) }),
  ];
  expect(postMessage.mock.calls).toEqual([sent('Second'), sent('Third')]);
  expect(drafts.getMessageDraft('t')).toBe('');
});

it('keeps what has not arrived of several texts that came back', async () => {
  const { drafts, messages, postMessage, sending } = openView();
  postMessage.mockRejectedValue(new Error('lost'));
  await Promise.all(['Yes', 'See you', 'Yes'].map((text) => sending.send('c', text)));
  expect(drafts.getMessageDraft('c')).toBe('Yes\n\nSee you\n\nYes');
  const arrive = (text: string, createdDateTime: string) => {
    const body = [{ type: 'TextMessageBlock' as const, text }];
    messages.update((all) => [...all, { userId: 'ann', body, createdDateTime }]);
    TestBed.tick();
  };
  arrive('Yes', '2027-01-01');
  expect(drafts.getMessageDraft('c')).toBe('See you\n\nYes');
  arrive('See you', '2027-01-02');
  expect(drafts.getMessageDraft('c')).toBe('Yes');
});

it.each([
  ['goes when it arrives after all', 'Hello', ''],
  ['stays when it was changed meanwhile', 'Hello you', 'Hello you'],
  ['leaves what was written behind it', 'Hello\n\nAnybody there?', 'Anybody there?'],
])('what came back %s', async (_, text, left) => {
  const { drafts, messages, postMessage, sending } = openView();
  postMessage.mockRejectedValueOnce(new Error('lost'));
  await sending.send('c', 'Hello');
  expect(drafts.getMessageDraft('c')).toBe('Hello');
  drafts.saveDraft('c', text);
  const arrived = { body: [{ type: 'TextMessageBlock' as const, text: 'Hello' }], createdDateTime: '2027' };
  messages.set([{ ...arrived, userId: 'ben' }]);
  TestBed.tick();
  expect(drafts.getMessageDraft('c')).toBe(text);
  messages.update((all) => [...all, { ...arrived, userId: 'ann' }]);
  TestBed.tick();
  expect(drafts.getMessageDraft('c')).toBe(left);
});

it('no text overtakes one whose enclosures take longer, unless that fails', async () => {
  const { drafts, postMessage, sending } = openView();
  const ready = Promise.withResolvers<void>();
  const slow = { ...dice, partsOf: () => ready.promise.then(() => ({ fileIds: ['slow'] })) };
  TestBed.inject(Features).use([{ enclosures: [slow] }]);
  const texts = () =>
    (postMessage.mock.calls as unknown as [{ message: { body: { text: string }[] } }][]).map(
      ([{ message }]) => message.body[0]?.text,
    );
  drafts.of('c').enclose(die(6));
  const all = [sending.send('c', 'first'), sending.send('c', 'second')];
  await sending.send('d', 'elsewhere');
  expect(texts()).toEqual(['elsewhere']);
  ready.resolve();
  await Promise.all(all);
  expect(texts()).toEqual(['elsewhere', 'first', 'second']);
});
