/*
 * Plays out how somebody loses a chat and reads the resulting alerts from the document. Each test
 * starts with a fresh page, where "me" belongs to the channel "plan" and its thread but not to
 * "hall". Tests leave drafts or open a conversation, then feed in socket events or answer
 * requests. ClosedChats reacts on its own, so the tests never call it and look only at the cards.
 */
import { Component, input } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { Features } from '@client/core/features/features';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { ChatSocketMessage } from '@common/protocol/chat-socket-events';

import { ChatPage, member, person } from '../../testing/chat-page';
import { MessageDraftService } from '../drafts/message-draft.service';
import { ClosedChats } from './closed-chats';

@Component({ template: '' })
class Sheet {}

/**
 * Stands in for the component that draws an enclosed GIF; it prints its content, so that the
 * card's text shows it.
 */
@Component({ template: '{{ content() }}' })
class Gif {
  readonly content = input('');
}

describe('whoever loses a chat', () => {
  let page: ChatPage;
  let drafts: MessageDraftService;
  const memberships = [member('me'), member('ben')];
  const archived: ChatSocketMessage = { type: 'InternalChatArchived', internalChatId: 'plan' };
  const removed: ChatSocketMessage = {
    type: 'InternalChatMembersRemoved',
    internalChatId: 'plan',
    userIds: ['me'],
  };

  // The tick brings pending signal changes into the DOM before it is read. The whole document is
  // searched, since no test holds a fixture of the card.
  const cards = () => {
    TestBed.tick();
    return [...document.querySelectorAll('halvio-closed-chat-alert')].map(({ textContent }) => textContent);
  };
  // The cards fade in, which takes longer on a busy machine.
  const expectCards = () => expect.poll(cards);
  // An empty list would satisfy a poll at once, even if a card were still on its way. Waiting for
  // one timer turn lets promises that are already settled run first.
  const expectNone = async () => {
    await new Promise((resolve) => setTimeout(resolve));
    expect(cards()).toEqual([]);
  };

  // The card loads when it is needed; here it is there already.
  beforeAll(() => import('./closed-chat-alert.component'));
  // Storage is emptied before the services are created, so that no test starts with another one's
  // drafts. ClosedChats has to exist before the first event is heard.
  beforeEach(async () => {
    localStorage.clear();
    page = new ChatPage();
    drafts = TestBed.inject(MessageDraftService);
    TestBed.runInInjectionContext(() => new ClosedChats());
    await page.load({
      spaces: [{ id: 's', name: 'Product' }],
      chats: [
        { id: 'plan', name: 'plan', type: 'Private', spaceId: 's', memberships },
        { id: 'thread', name: 'thread', type: 'Thread', parentChannelId: 'plan', memberships },
        { id: 'hall', name: 'hall', type: 'Public', spaceId: 's', memberships: [member('ben')] },
      ],
    });
  });

  // Each list has a single entry, so the channel's draft and its thread's draft must share one
  // card. The asterisks of the bold word are gone from the text.
  it.each<[string, ChatSocketMessage, string]>([
    ['archived', archived, 'plan was archived'],
    ['closed to them', removed, "You're no longer in plan"],
    ['gone with its space', { type: 'SpaceArchived', spaceId: 's' }, "You're no longer in Product"],
  ])('gets back what they were writing in one that was %s', async (_, event, heading) => {
    drafts.saveDraft('plan', 'Dear **all**');
    drafts.saveDraft('thread', 'I agree');
    page.hear(event);
    await expectCards().toEqual([expect.stringMatching(/Dear all\s+I agree/)]);
    expect(cards()[0]).toContain(heading);
  });

  // Since "me" is no member of "hall", the card doesn't say that it was archived, although that is
  // the event.
  it('tells whoever was only looking at a channel neither more nor less than that it is closed to them', async () => {
    page.store.openConversation({ chatIds: () => ['hall'], readingMessageId: () => undefined });
    page.hear({ type: 'InternalChatArchived', internalChatId: 'hall' });
    await expectCards().toEqual([expect.stringContaining('hall is no longer open to you')]);
  });

  // The second event closes the space around a chat that is already lost, and must not bring the
  // same draft up again.
  it('gets it back only once when the space is closed after its channels', async () => {
    drafts.saveDraft('plan', 'Dear all');
    page.hear(removed);
    page.hear({ type: 'SpaceMembersRemoved', spaceId: 's', userIds: ['me'] });
    await expectCards().toEqual([expect.stringContaining('Dear all')]);
  });

  // In the first row the space is still there, so the card names the channel; in the second the
  // space is missing too, and the card names it instead.
  it.each([
    ['plan', [{ id: 's', name: 'Product' }]],
    ['Product', []],
  ])('gets it back after a gap in the connection that took %s', async (lost, spaces) => {
    drafts.saveDraft('plan', 'Dear all');
    // They only look at the second chat, without being a member.
    page.store.openConversation({ chatIds: () => ['plan', 'hall'], readingMessageId: () => undefined });
    page.comeBackOnline();
    // The chat list comes back empty before the spaces are answered, so which loss to name is open
    // until that last answer.
    for (const list of ['/muted', '/readinformations', '/sections', '/user/internalchats']) {
      page.answer(list, []);
    }
    page.answer('/spaces', spaces);
    await expectCards().not.toEqual([]);
    // One card is expected although "hall" was open and has gone as well.
    expect(cards()).toEqual([expect.stringMatching(`no longer in ${lost}[^]*Dear all`)]);
  });

  it('gets back files, GIFs, edits and the text of a thread that was only being started', async () => {
    const gifs = { order: 1, kind: 'gif', load: async () => Gif, nameOf: () => 'GIF', partsOf: () => ({}) };
    // The card finds the component for an enclosure by its kind, so the GIF shows only if this
    // kind is registered.
    TestBed.inject(Features).use([{ enclosures: [gifs] }]);
    const file = new File(['Agenda'], 'agenda.txt');
    drafts.saveAttachmentsDraft('plan', [{ fileId: '1', file }]);
    drafts.of('thread').enclose({ kind: 'gif', content: 'dancing cat' });
    // Drafts count by their parent chat: this one belongs to "plan", the next to a chat that stays
    // open. Of the two edits in the thread, only the one whose text differs from its source is
    // unsent.
    drafts.of('message').change({ text: 'About the date', parentChatId: 'plan' });
    drafts.of('elsewhere').change({ text: 'Something else', parentChatId: 'other' });
    drafts.of('edit of a').change({ text: 'On Monday', source: 'On Sunday', parentChatId: 'thread' });
    drafts.of('edit of b').change({ text: 'Unchanged', source: 'Unchanged', parentChatId: 'thread' });
    page.hear(archived);
    // Only white space may stand between the parts, which rules out the unchanged edit and fixes
    // the order: texts, then the file, then the GIF.
    await expectCards().toEqual([
      expect.stringMatching(/:\s*About the date\s+On Monday\s+agenda\.txt\s+dancing cat/),
    ]);
  });

  it('gets it back once nothing covers the page any more', async () => {
    drafts.saveDraft('plan', 'Dear all');
    page.hear(archived);
    await expectCards().toHaveLength(1);
    const isHidden = () => {
      TestBed.tick();
      return document.querySelector<HTMLElement>('halvio-closed-chat-alert')?.hidden;
    };
    // The result isn't awaited, because the card has to be hidden as soon as the sheet opens.
    void TestBed.inject(DialogService).openSheet(Sheet);
    expect(isHidden()).toBe(true);
    TestBed.inject(DialogService).uncoverPage();
    await expect.poll(isHidden).toBe(false);
  });

  it('hears of it if the chat was on their screen, but not when they have left it themselves', async () => {
    page.hear(archived);
    await expectNone();
    page.store.openConversation({ chatIds: () => ['thread'], readingMessageId: () => undefined });
    // The removal is heard while the request to leave is still unanswered, so it has to be
    // recognised as their own doing by then. The later archiving is news again and does bring a
    // card.
    const leaving = page.store.leaveChannel('thread');
    page.hear({ ...removed, internalChatId: 'thread' });
    page.answer('/user/membership', {});
    await leaving;
    await expectNone();
    page.hear({ type: 'InternalChatArchived', internalChatId: 'thread' });
    await expectCards().toEqual([expect.stringContaining('thread was archived')]);
  });

  it('hears nothing of the channels of a space that they have left themselves', async () => {
    page.store.openConversation({ chatIds: () => ['plan'], readingMessageId: () => undefined });
    const leaving = page.store.removeSpaceMember('s', person('me'));
    page.answer('/memberships/me', {});
    await leaving;
    // Here the removal comes after the request has finished, and names a channel rather than the
    // space that was left; it still has to stay silent.
    page.hear(removed);
    await expectNone();
  });
});
