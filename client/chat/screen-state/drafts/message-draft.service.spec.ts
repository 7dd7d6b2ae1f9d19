import { computed, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { WindowToken } from '@client/core/environment/window-token';

import { MessageDraftService } from './message-draft.service';

const currentUserId = signal('ann');
const currentOrgId = signal('northwind');
const currentPersonId = signal<string | undefined>(undefined);

/** Starts the service as a freshly loaded page does, with whatever the browser's storage holds. */
function openPage(): MessageDraftService {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthFacade, useValue: { currentUserId, currentOrgId, currentPersonId } },
      { provide: WindowToken, useValue: window },
    ],
  });
  return TestBed.inject(MessageDraftService);
}

const closePage = () => window.dispatchEvent(new Event('pagehide'));

beforeEach(() => localStorage.clear());

it('shows drafts only to those who wrote them, in the org where they did', () => {
  const drafts = openPage();
  const shown = computed(() => drafts.getMessageDraft('c'));
  expect(shown()).toBe('');
  drafts.saveDraft('c', 'half a thought');
  drafts.saveDraft('d', 'another');
  expect(shown()).toBe('half a thought');
  for (const [who, other, own] of [
    [currentUserId, 'ben', 'ann'],
    [currentOrgId, 'lantern', 'northwind'],
  ] as const) {
    who.set(other);
    expect(shown()).toBe('');
    who.set(own);
    expect(shown()).toBe('half a thought');
  }
});

it('keeps drafts when the page closes, and what it has sent without an answer', () => {
  const before = openPage();
  before.saveDraft('c', 'typed');
  before.saveDraft('d', 'sent');
  const answered = before.of('d').sends({ ...before.of('d').takeOut(), after: '1' });
  before.of('e').sends({ text: 'answered', reply: undefined })();
  closePage();

  const after = openPage();
  expect(after.getMessageDraft('c')).toBe('typed');
  expect(after.getMessageDraft('d')).toBe('');
  expect(after.of('d').takeLeftBehind()).toEqual([{ text: 'sent', after: '1' }]);
  expect(after.of('e').takeLeftBehind()).toEqual([]);
  answered();
  closePage();
  expect(openPage().of('d').takeLeftBehind()).toEqual([]);
});

it('keeps what can be written down of what was enclosed', () => {
  const before = openPage();
  const gif = { id: '1', kind: 'gif', content: { src: 'wave.mp4' }, isKept: true };
  const file = { fileId: '2', file: new File([], 'notes.txt') };
  before.of('c').enclose(gif);
  before.of('c').enclose({ id: '3', kind: 'die', content: Math.random, toKeep: () => 6 });
  before.saveAttachmentsDraft('c', [file]);
  expect(before.getAttachmentsDraft('c')).toEqual([file]);
  expect(before.of('c').enclosures()).toHaveLength(3);
  before.saveAttachmentsDraft('d', [file]);
  before.of('d').sends(before.of('d').takeOut());
  closePage();

  const after = openPage();
  expect(after.of('c').enclosures()).toEqual([gif, { id: '3', kind: 'die', content: 6, isKept: true }]);
  expect(after.getAttachmentsDraft('c')).toBeUndefined();
  expect(after.of('d').takeLeftBehind()).toEqual([]);
});

it('knows what is sent again as it was, and what is new in it', () => {
  const draft = openPage().of('c');
  const gif = (id: string) => ({ id, kind: 'gif', content: id });
  const sendAgain = () => {
    const outgoing = draft.takeOut();
    draft.giveBack(outgoing);
    return outgoing.isSentAgain ?? false;
  };
  draft.enclose(gif('1'));
  expect([sendAgain(), sendAgain()]).toEqual([false, true]);
  draft.enclose(gif('2'));
  expect([sendAgain(), sendAgain()]).toEqual([false, true]);
});

it('gives back in the order in which it was sent, in front of what was typed since', () => {
  const draft = openPage().of('c');
  const [first, second] = [draft.takeOut('first'), draft.takeOut('second')];
  draft.change({ text: 'typed' });
  draft.giveBack(first);
  draft.giveBack(second);
  expect(draft.content().text).toBe('first\n\nsecond\n\ntyped');
});

it('keeps only as much as the storage can bear, the latest first', () => {
  const drafts = openPage();
  for (let index = 0; index < 12; index++) {
    drafts.saveDraft(`c${index}`, `${index}`.padEnd(50_000, '.'));
    closePage();
  }
  const after = openPage();
  expect(after.getMessageDraft('c11')).toMatch(/^11/);
  expect(after.getMessageDraft('c0')).toBe('');
  expect(localStorage.getItem('halvio-ui-message-drafts')?.length).toBeLessThan(600_000);
});

it('lets go what another tab has sent, unless somebody has gone on with it here', () => {
  const first = openPage();
  first.saveDraft('c', 'Hello');
  first.saveDraft('d', 'Hello');
  closePage();
  const drafts = openPage();
  const texts = () => ['c', 'd', 'e', 'f'].map(drafts.getMessageDraft);
  const failed = drafts.of('e');
  failed.giveBack(failed.takeOut('Written here'));
  drafts.saveDraft('f', 'Begun here');
  closePage();
  expect(texts()).toEqual(['Hello', 'Hello', 'Written here', 'Begun here']);
  drafts.saveDraft('d', 'Hello you');
  const key = 'halvio-ui-message-drafts';
  const oldValue = localStorage.getItem(key)?.replace('Begun here', 'Begun here, finished there');
  localStorage.removeItem(key);
  window.dispatchEvent(new StorageEvent('storage', { key, oldValue }));
  expect(texts()).toEqual(['', 'Hello you', '', '']);

  // Written once more, the same words are a message of their own.
  failed.change({ text: 'Written here' });
  expect(failed.takeOut().isSentAgain).toBeUndefined();
});

it('lets go what another tab has sent, even if the next text is begun there at once', () => {
  const key = 'halvio-ui-message-drafts';
  const there = openPage();
  there.saveDraft('c', 'Hello');
  closePage();
  const oldValue = localStorage.getItem(key) ?? '';
  const here = openPage();
  expect(here.getMessageDraft('c')).toBe('Hello');

  there.of('c').takeOut();
  const newValue = localStorage.getItem(key);
  localStorage.setItem(key, oldValue.replace('Hello', 'Next'));
  window.dispatchEvent(new StorageEvent('storage', { key, oldValue, newValue }));
  expect(here.getMessageDraft('c')).toBe('');
});

it('leaves alone what another tab has written in the same chat since', () => {
  const there = openPage();
  there.saveDraft('c', 'older');
  closePage();
  const here = openPage();
  here.saveDraft('c', 'newer');
  closePage();
  there.of('c').takeOut();
  expect(openPage().getMessageDraft('c')).toBe('newer');
  here.of('c').takeOut();
  expect(openPage().getMessageDraft('c')).toBe('');
});

it.each([
  { deed: 'sent another text', userId: 'ann', stored: 'Written here' },
  { deed: 'logged out', userId: '', stored: '' },
])('stores "$stored" when another tab has $deed', ({ userId, stored }) => {
  vi.useFakeTimers();
  const drafts = openPage();
  drafts.saveDraft('c', 'Written here');
  closePage();
  const key = 'halvio-ui-message-drafts';
  const oldValue = localStorage.getItem(key)?.replace('Written here', 'Written there');
  localStorage.removeItem(key);
  window.dispatchEvent(new StorageEvent('storage', { key, oldValue }));
  currentUserId.set(userId);
  vi.runAllTimers();
  vi.useRealTimers();
  currentUserId.set('ann');
  expect(drafts.getMessageDraft('c')).toBe('Written here');
  expect(openPage().getMessageDraft('c')).toBe(stored);
});

it('forgets all that one person has begun to write, in each of their orgs, and nothing of others', () => {
  const write = (person: string, org: string, drafts = openPage()) => {
    currentPersonId.set(person);
    currentUserId.set(`${person} in ${org}`);
    currentOrgId.set(org);
    drafts.saveDraft('c', `by ${person}`);
    return drafts;
  };
  const drafts = write('ann', 'northwind', write('ben', 'northwind', write('ann', 'lantern')));
  closePage();
  drafts.forgetOwn();
  const text = () => [drafts, openPage()].map((page) => page.getMessageDraft('c'));
  expect([text(), localStorage.length]).toEqual([['', ''], 1]);
  currentUserId.set('ann in lantern');
  currentOrgId.set('lantern');
  expect(text()).toEqual(['', '']);
  currentPersonId.set('ben');
  currentUserId.set('ben in northwind');
  currentOrgId.set('northwind');
  expect(text()).toEqual(['by ben', 'by ben']);
});
