/*
 * Checks how commands end when the session changes, an earlier command fails or the service
 * refuses. Hand-made promises let a test decide when an answer arrives, and plain arrays record
 * the order of events. One signal supplies both the org and the session token, so a single `set`
 * moves the person to another org and another session.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { FeedbackRecorder, provideFeedbackRecorder } from '../feedback/testing/feedback-recorder';
import { Senders } from '../http/senders';
import { LoggerService } from '../logging/logger.service';
import { Identity } from '../session/identity';
import { SessionStore } from '../session/session-store';
import { Commands } from './commands';
import { Generation } from './generation';

describe('Commands', () => {
  const orgId = signal('north');
  const generation = new Generation();
  let feedback: FeedbackRecorder;
  let commands: Commands;

  beforeEach(() => {
    orgId.set('north');
    feedback = new FeedbackRecorder();
    TestBed.configureTestingModule({
      providers: [
        provideFeedbackRecorder(feedback),
        { provide: LoggerService, useValue: { error: vi.fn() } },
        { provide: Identity, useValue: { userId: signal('ann'), orgId } },
        { provide: SessionStore, useValue: { sessionToken: orgId } },
      ],
    });
    commands = TestBed.runInInjectionContext(() => new Commands(generation));
  });

  it('finishes in the org where it began, and tells nothing and changes nothing in the next one', async () => {
    const changes: string[] = [];
    const answer = Promise.withResolvers<string>();
    const senders: unknown[] = [];
    const current = () => TestBed.inject(Senders).current().orgId;
    const run = (result: Promise<string>) =>
      commands.run({
        send: async (asSender) => {
          senders.push(current());
          await answer.promise;
          // By now the signal says 'south', so this read gives 'north' only because it goes
          // through `asSender`. A command that sends a second request after an `await` depends on
          // this.
          senders.push(asSender(current));
          return result;
        },
        undo: () => changes.push('undone'),
        done: () => changes.push('done'),
        success: 'Saved',
        failure: 'Not saved',
      });
    const refusal = new Error('refused');
    const both = Promise.allSettled([run(Promise.resolve('id')), run(Promise.reject(refusal))]);
    // The reset keeps `done` and `undo` from touching the store, while the new org and token below
    // silence the toasts. `run` checks the two separately, so the test changes both.
    generation.onReset();
    orgId.set('south');
    answer.resolve('');

    expect(await both).toEqual([
      { status: 'fulfilled', value: 'id' },
      { status: 'rejected', reason: refusal },
    ]);
    expect(senders).toEqual(['north', 'north', 'north', 'north']);
    expect([changes, feedback.successes, feedback.errors]).toEqual([[], [], []]);
  });

  it('sends what is about the same things one after the other, and takes back only what has failed', async () => {
    const steps: string[] = [];
    const first = Promise.withResolvers<void>();
    const command = (name: string, on: readonly string[], answer: Promise<void>) =>
      commands.works({
        on,
        // `run` calls this before it queues the request, so all three shows come before the first
        // send.
        show: () => steps.push(`show ${name}`),
        undo: () => steps.push(`undo ${name}`),
        send: () => {
          steps.push(`send ${name}`);
          return answer;
        },
        failure: `Failed to ${name}`,
        // An empty text suppresses the toast although `failure` is set; undefined would fall back
        // to `failure`.
        explain: () => (name === 'fill' ? '' : undefined),
      });
    const all = [
      command('rename', ['a'], first.promise),
      command('move', ['a', 'b'], Promise.resolve()),
      command('fill', ['c'], Promise.reject(new Error('a form shows this'))),
    ];
    // 'fill' shares no id with the others, so it ends while 'rename' still waits. 'move' is held
    // back because it also names 'a'.
    await all[2];
    expect(steps).toEqual(['show rename', 'show move', 'show fill', 'send rename', 'send fill', 'undo fill']);
    first.reject(new Error('refused'));

    expect(await Promise.all(all)).toEqual([false, true, false]);
    // The queue waits for earlier work to settle, not to succeed, so 'move' goes out after the
    // refusal. Sorting leaves open which of the two steps comes first.
    expect(steps.slice(6).sort()).toEqual(['send move', 'undo rename']);
    expect(feedback.errors.map(({ message }) => message)).toEqual(['Failed to rename']);
  });

  it('logs a failure with the text that people read', async () => {
    const refusal = new Error('refused');
    await commands.works({
      send: () => Promise.reject(refusal),
      failure: 'Failed to join',
      explain: () => 'The room is full.',
    });
    expect(feedback.errors.map(({ message }) => message)).toEqual(['The room is full.']);
    expect(TestBed.inject(LoggerService).error).toHaveBeenCalledWith('The room is full.', refusal);
  });
});
