import {
  EnvironmentInjector,
  createEnvironmentInjector,
  effect,
  runInInjectionContext,
  signal,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { Senders } from '../http/senders';
import { Autosave } from './autosave';

const STORED = { name: 'design', purpose: '', isMandatory: false, userIds: ['a', 'b'] };
type Fields = typeof STORED;

/** A form on a record that other people change as well. */
function setUp(options: { savesValidFields?: boolean } = {}) {
  const asSender = (request: () => unknown) => request();
  TestBed.configureTestingModule({
    providers: [{ provide: Senders, useValue: { fixed: () => asSender } }],
  });
  const stored = signal<Fields>(STORED);
  const requests: {
    changes: Partial<Fields>;
    record: Fields;
    answer: () => Promise<void>;
    fail: () => Promise<void>;
  }[] = [];
  const screen = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  // Like the input of a component: it changes with the next rendering, and no more once the component is gone.
  const input = signal<Fields>(STORED);
  runInInjectionContext(screen, () => effect(() => input.set(stored())));
  const form: Autosave<Fields> = runInInjectionContext(
    screen,
    () =>
      new Autosave<Fields>({
        blank: STORED,
        stored: input,
        save: (changes, record) =>
          new Promise<void>((resolve, reject) =>
            requests.push({
              changes,
              record,
              answer: async () => {
                stored.update((record) => ({ ...record, ...changes }));
                resolve();
                await vi.advanceTimersByTimeAsync(0);
                await pass(0);
              },
              fail: async () => {
                reject(new Error());
                await pass(0);
              },
            }),
          ),
        pause: (changed) => (changed.includes('name') ? 500 : 0),
        invalid: () => (form.values().name ? [] : ['name']),
        ...options,
      }),
  );
  const change = (changes: Partial<Fields>) => form.values.update((values) => ({ ...values, ...changes }));
  return { stored, form, change, requests, sent: () => requests.map(({ changes }) => changes), screen };
}

async function pass(ms: number) {
  TestBed.tick();
  await vi.advanceTimersByTimeAsync(ms);
  TestBed.tick();
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('sends only what this person has changed, and follows others in the rest', async () => {
  const { stored, form, change, requests, sent } = setUp();
  change({ name: 'desi' });
  stored.update((record) => ({ ...record, purpose: 'By somebody else', userIds: ['a', 'b', 'c'] }));
  await pass(400);
  change({ name: 'design team ' });
  await pass(499);
  expect(sent()).toEqual([]);
  await pass(1);
  expect(sent()).toEqual([{ name: 'design team ' }]);
  stored.update((record) => ({ ...record, name: 'design team' }));
  await requests[0]?.answer();
  // The blank at the end stays, because the person may go on typing.
  expect(form.values()).toEqual({
    name: 'design team ',
    purpose: 'By somebody else',
    isMandatory: false,
    userIds: ['a', 'b', 'c'],
  });
  await pass(1000);
  expect(sent()).toHaveLength(1);
});

it('takes a text that still waits along with a switch, unless the text is wrong', async () => {
  const { change, requests, sent } = setUp();
  change({ name: 'new' });
  await pass(100);
  change({ isMandatory: true });
  await pass(0);
  expect(sent()).toEqual([{ name: 'new', isMandatory: true }]);
  await requests[0]?.answer();

  change({ name: '' });
  await pass(500);
  change({ isMandatory: false });
  await pass(1000);
  expect(sent()).toHaveLength(1);
  change({ name: 'right' });
  await pass(500);
  expect(sent().at(-1)).toEqual({ name: 'right', isMandatory: false });
});

it('saves a switch beside a wrong text where the owner wants that, and the text once it is right', async () => {
  const { change, requests, sent } = setUp({ savesValidFields: true });
  change({ name: '' });
  await pass(500);
  change({ isMandatory: true });
  await pass(0);
  await requests[0]?.answer();
  await pass(5000);
  change({ name: 'right' });
  await pass(500);
  expect(sent()).toEqual([{ isMandatory: true }, { name: 'right' }]);
});

it('keeps what could not be saved, and sends it with the next change', async () => {
  const { form, change, requests, sent } = setUp();
  change({ name: 'typed' });
  await pass(500);
  await requests[0]?.fail();
  await pass(5000);
  expect(form.values().name).toBe('typed');
  expect(sent()).toHaveLength(1);
  change({ isMandatory: true });
  await pass(0);
  expect(sent().at(-1)).toEqual({ name: 'typed', isMandatory: true });
});

it('ends with the last position of a switch that is turned back before the answer', async () => {
  const { form, change, requests, sent } = setUp();
  change({ isMandatory: true });
  await pass(0);
  change({ isMandatory: false });
  await pass(0);
  expect(sent()).toEqual([{ isMandatory: true }]);
  await requests[0]?.answer();
  expect(sent().at(-1)).toEqual({ isMandatory: false });
  await requests[1]?.answer();
  expect(form.values().isMandatory).toBe(false);
});

it('saves at once what is valid when the form goes away', async () => {
  const { change, sent, screen } = setUp();
  change({ purpose: 'In time', name: '' });
  await pass(0);
  screen.destroy();
  await pass(0);
  expect(sent()).toEqual([{ purpose: 'In time' }]);
});

it('sends each change once when the form goes away during a request', async () => {
  const { change, requests, sent, screen } = setUp();
  change({ isMandatory: true });
  await pass(0);
  change({ purpose: 'On the way out' });
  await pass(0);
  screen.destroy();
  await requests[0]?.answer();
  await requests[1]?.answer();
  expect(sent()).toEqual([{ isMandatory: true }, { purpose: 'On the way out' }]);
  expect(requests[1]?.record).toEqual({ ...STORED, isMandatory: true, purpose: 'On the way out' });
});
