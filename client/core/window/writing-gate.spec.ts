import { TestBed } from '@angular/core/testing';

import { WritingGate } from './writing-gate';

const focusByHand = HTMLElement.prototype.focus;

function show(html: string): void {
  document.body.innerHTML = html;
}

const at = (selector: string) => document.querySelector(selector) as HTMLElement;
const focused = () => document.activeElement?.id;

/** Presses a key, and writes its letter unless the page has kept the key to itself. Tells whether it has. */
function press(key: string, options: KeyboardEventInit & { modifierAltGraph?: boolean } = {}): boolean {
  const isFree = (document.activeElement as Element).dispatchEvent(
    new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...options }),
  );
  if (isFree && key.length === 1 && (!options.ctrlKey || options.modifierAltGraph)) {
    document.activeElement?.dispatchEvent(new InputEvent('input', { bubbles: true }));
  }
  return !isFree;
}

const occur = (type: string, target: EventTarget = document.body) =>
  target.dispatchEvent(new Event(type, { bubbles: true }));

beforeEach(() => {
  vi.useFakeTimers();
  TestBed.runInInjectionContext(() => TestBed.inject(WritingGate).install());
  show('<input id="field" /><input id="other" /><h2 id="heading" tabindex="-1"></h2>');
  at('#field').focus();
});
afterEach(() => vi.useRealTimers());

it('keeps the keyboard where somebody writes', () => {
  press('a');
  for (const happens of [
    () => press('Shift'),
    () => press('@', { ctrlKey: true, altKey: true, modifierAltGraph: true }),
    () => press('Backspace'),
    // The browser fills in another field, and the person comes back to the window.
    () => occur('input', at('#other')),
    () => occur('focusin', at('#field')),
    () => vi.advanceTimersByTime(60_000),
  ]) {
    happens();
    at('#other').focus();
    at('#heading').focus();
    expect(focused()).toBe('field');
  }
  press('Tab');
  expect(focused()).toBe('field');
});

it.each([
  ['a click', () => occur('pointerdown')],
  ['a click by voice', () => occur('click')],
  ['a password manager', () => occur('submit')],
  ['the Back button', () => occur('popstate', window)],
  ['a command', () => press('k', { ctrlKey: true })],
  ['Enter', () => press('Enter')],
  ['a screen reader', () => focusByHand.call(at('#heading'))],
  ['a notification', () => TestBed.inject(WritingGate).leadOn()],
])('lets the page go on after %s', (_name, lead) => {
  press('a');
  lead();
  at('#other').focus();
  expect(focused()).toBe('other');
});

it('gives the keyboard to what a command leads to, though somebody has begun to write before it shows', () => {
  const gate = TestBed.inject(WritingGate);
  gate.leadOn();
  press('a');
  at('#other').focus();
  expect(focused()).toBe('other');
  press('b');
  at('#field').focus();
  expect(focused()).toBe('other');

  gate.leadOn();
  press('c');
  vi.advanceTimersByTime(2000);
  at('#field').focus();
  expect(focused()).toBe('other');
});

it('takes the rest of a sentence whose field has gone, until the person leads on', () => {
  press('a');
  at('#field').remove();
  at('#other').focus();
  for (const key of ['b', ' ', 'Enter', 'Compose', 'HangulMode']) {
    expect(press(key)).toBe(true);
  }
  for (const key of ['Control', 'v', 'Backspace']) {
    expect(press(key, { ctrlKey: true })).toBe(true);
  }
  vi.advanceTimersByTime(60_000);
  expect(focused()).toBe('');
  expect(press('Escape')).toBe(false);
  expect(focused()).toBe('other');

  press('a');
  at('#other').remove();
  at('#heading').focus();
  vi.advanceTimersByTime(1500);
  expect(press('b')).toBe(true);
  vi.advanceTimersByTime(1500);
  expect(focused()).toBe('');
  vi.advanceTimersByTime(500);
  expect(focused()).toBe('heading');
});

it('gives a field that was moved the keyboard back with the next key', () => {
  press('a');
  document.body.append(at('#field'));
  expect(focused()).toBe('');
  expect(press('b')).toBe(false);
  expect(focused()).toBe('field');
});

it('takes the keyboard from a field that a dialog covers, and Tab leads into the dialog', () => {
  press('a');
  document.body.insertAdjacentHTML('beforeend', '<mat-dialog-container id="dialog" tabindex="-1" />');
  at('#dialog').focus();
  // A part of it that doesn't show, and something behind it.
  document.createElement('input').focus();
  at('#other').focus();
  expect(focused()).toBe('');
  expect(press('b')).toBe(true);
  expect(press('Tab')).toBe(true);
  expect(focused()).toBe('dialog');
  expect(press('Tab')).toBe(false);
});

it('gives the keyboard to a dialog after a pause, and not to the button in it', () => {
  press('a');
  document.body.insertAdjacentHTML(
    'beforeend',
    '<mat-dialog-container id="dialog" tabindex="-1"><button id="delete"></button></mat-dialog-container>',
  );
  at('#delete').focus();
  vi.advanceTimersByTime(2000);
  expect(focused()).toBe('dialog');
});

it('knows a composer by its text', () => {
  show(`
    <div data-text="here"><textarea id="early"></textarea><textarea id="editor"></textarea></div>
    <div data-text="there"><textarea id="elsewhere"></textarea></div><h2 id="heading" tabindex="-1"></h2>
  `);
  at('#early').focus();
  press('a');
  at('#editor').focus();
  expect(focused()).toBe('editor');

  press('Enter', { shiftKey: true });
  at('#heading').focus();
  expect(focused()).toBe('editor');

  // What Enter leads to may take the keyboard, but no other chat.
  press('Enter');
  at('#elsewhere').focus();
  expect(focused()).toBe('editor');
  at('#heading').focus();
  expect(focused()).toBe('heading');

  at('#editor').focus();
  press('a');
  at('[data-text=here]').dataset['text'] = 'another';
  at('#editor').focus();
  expect(focused()).toBe('');
  expect(press('b')).toBe(true);
});
