import { DestroyRef, computed, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { Feedback } from '../feedback/feedback';
import { isTransientFailure } from '../http/http-errors';
import { LoggerService } from '../logging/logger.service';
import { Generation } from './generation';
import { retryPause } from './retries';

export type LoadStatus = 'not asked' | 'loading' | 'there' | 'failed';

/**
 * The number of answers in a row that are dropped because of newer events. The next one is written even if it is
 * slightly outdated.
 */
const MOST_DROPPED_ANSWERS = 3;

/** How a store reads something. Keys are ids; something that exists only once has an empty key. */
export interface Reading<Key extends string, Answer> {
  /** Gets all keys that were asked for together. */
  readonly read: (keys: readonly Key[]) => Promise<Answer>;
  /**
   * Writes the answer into the store, but only these keys: for the others the store has newer data by now.
   */
  write(answer: Answer, keys: readonly Key[]): void;
  /**
   * The text for a toast. It is shown for the first failure only, until loading works again; the log has all
   * of them.
   */
  readonly failure?: string;
  /**
   * Whether the person may have the data. Some data is asked for before their rights are known; if it is refused then,
   * no toast tells of it.
   */
  readonly isAllowed?: () => boolean;
  /** Called when the service refuses for good, so that trying again is useless. */
  readonly onRefusal?: (keys: readonly Key[]) => void;
  /**
   * What the store holds for a key. If that is another record than at the time of the request, it is newer
   * than the answer, which is dropped. If the store no longer has it, it is read again when somebody asks.
   */
  readonly held?: (key: Key) => unknown;
  /**
   * Whether a key is on screen. Those are read again right after an outage; others when somebody next asks
   * for them.
   */
  readonly isShown?: (key: Key) => boolean;
  /**
   * Parts of a screen ask one after another: `load` waits until nobody has asked for this time, and sends one
   * request.
   */
  readonly collectMs?: number;
  readonly mostKeys?: number;
}

/** Keys that go out with the next request. */
interface Batch<Key> {
  readonly keys: Key[];
  readonly send: () => void;
  readonly end: Promise<void>;
  timer?: ReturnType<typeof setTimeout>;
}

/** A request under way. */
interface Round<Key> {
  /** Keys whose answer may be written. */
  readonly good: Set<Key>;
  /** Keys that have to be read again after this request. */
  readonly again: Set<Key>;
  /** Sends the request once more, without waiting for the answer to the first one. */
  readonly restart: () => void;
}

type Outcome<Answer> = { readonly answer: Answer } | { readonly error: unknown };

/**
 * Reads what a store holds: each key only once at a time, again after outages, failures and events, and never
 * into another session. The store keeps the data, the loader knows how far it is. Created by
 * `BaseFacade.loader`.
 */
export class Loader<Key extends string, Answer = unknown> {
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  private readonly statuses = signal<ReadonlyMap<Key, LoadStatus>>(new Map());
  /** Keys that have been read at least once. */
  private readonly known = new Set<Key>();
  /** Keys that were loaded before the last outage. */
  private readonly outdated = new Set<Key>();
  /** Keys that were asked for, with the promise that their callers wait for. */
  private readonly wanted = new Map<Key, Promise<void>>();
  private readonly rounds = new Set<Round<Key>>();
  private readonly retries = new Map<Key, ReturnType<typeof setTimeout>>();
  private collecting: Batch<Key> | undefined;
  private readonly errors = new Map<Key, unknown>();
  /** How many requests have failed in a row. */
  private failures = 0;
  /** A new object after each `forget`, by which older work notices that it is outdated. */
  private session = {};

  constructor(
    private readonly reading: Reading<Key, Answer>,
    generation: Generation,
  ) {
    const stopFollowing = generation.follow({
      onReset: () => this.forget(),
      onReload: () => {
        // A request that was sent during an outage may wait for long, so it is sent again.
        this.rounds.forEach((round) => round.restart());
        this.distrust();
      },
    });
    // The page takes a visitor home then and says why. What is refused on the way counts as told.
    inject(ServiceBus)
      .on('VisitEnded')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.failures++);
    inject(DestroyRef).onDestroy(() => {
      stopFollowing();
      this.forget();
    });
  }

  /** How far the data is, as a signal for templates and `computed`. */
  readonly status = (key = '' as Key): LoadStatus => this.statuses().get(key) ?? 'not asked';

  /** Like `status`, but what has been read once stays 'there' while it is read again, for screens that go on showing it. */
  readonly firstStatus = (key = '' as Key): LoadStatus => {
    const status = this.status(key);
    return this.known.has(key) ? 'there' : status;
  };

  readonly loadingKeys = computed(() =>
    [...this.statuses()].filter(([, status]) => status === 'loading').map(([key]) => key),
  );

  /** Whether the data is there and up to date, so that `load` would send nothing. */
  isThere(key: Key): boolean {
    const isRead = untracked(this.statuses).get(key) === 'there' && !this.outdated.has(key);
    return isRead && (!this.reading.held || this.heldNow(key) !== undefined);
  }

  /** Why the last attempt failed, for commands that can't go on without the data. */
  readonly errorOf = (key = '' as Key): unknown => this.errors.get(key);

  /** Loads what isn't there yet. It resolves also after a failure; `status` tells which it was. */
  readonly load = (...keys: readonly Key[]): Promise<void> => {
    const asked = orTheOne(keys);
    const missing = asked.filter((key) => !this.isThere(key));
    this.want(missing, this.reading.collectMs !== undefined);
    return this.settled(asked);
  };

  /** Reads again, but joins a request that is under way. */
  readonly refreshOrJoin = (...keys: readonly Key[]): Promise<void> => {
    const asked = orTheOne(keys);
    this.want(asked);
    return this.settled(asked);
  };

  /** Reads again what may have changed. If a request is under way, another one follows it. */
  readonly refresh = (...keys: readonly Key[]): Promise<void> => {
    this.roundsOf(orTheOne(keys), (round, key) => round.again.add(key));
    return this.refreshOrJoin(...keys);
  };

  /**
   * Call this after an event has changed these keys in the store: the answer of a running request may be
   * older.
   */
  readonly changed = (...keys: readonly Key[]): void => {
    this.roundsOf(orTheOne(keys), (round, key) => {
      round.good.delete(key);
      round.again.add(key);
    });
  };

  /**
   * Marks keys, or all of them, as perhaps outdated. Those on screen are read again at once, others when
   * somebody next asks.
   */
  readonly distrust = (...keys: readonly Key[]): void => {
    const doubtful = keys.length ? keys : [...untracked(this.statuses).keys()];
    this.changed(...doubtful);
    doubtful.forEach((key) => this.outdated.add(key));
    // Starts with the keys that have failed before, since nothing is there for them yet.
    this.want(doubtful.filter((key) => this.retries.has(key)));
    this.want(doubtful.filter((key) => this.reading.isShown?.(key)));
  };

  /**
   * Returns to the state before the first request. Callers that are still waiting get their promise resolved.
   */
  forget(): void {
    this.retries.forEach((timer) => clearTimeout(timer));
    [this.retries, this.outdated, this.known, this.wanted, this.rounds, this.errors].forEach((all) =>
      all.clear(),
    );
    this.collecting = undefined;
    this.failures = 0;
    this.session = {};
    this.statuses.set(new Map());
  }

  private want(keys: readonly Key[], mayWait = false): void {
    const waiting = keys.filter((key) => untracked(this.statuses).get(key) !== 'loading');
    if (waiting.length) {
      this.mark(waiting, 'loading');
    }
    this.send(keys, mayWait);
  }

  private send(keys: readonly Key[], mayWait = false): void {
    const news = keys.filter((key) => !this.wanted.has(key));
    if (!news.length) {
      return;
    }
    for (const key of news) {
      clearTimeout(this.retries.get(key));
      this.retries.delete(key);
    }
    const end = mayWait ? this.collect(news) : this.requestAll(news);
    news.forEach((key) => this.wanted.set(key, end));
  }

  private collect(keys: readonly Key[]): Promise<void> {
    this.collecting ??= this.newBatch();
    const { collecting } = this;
    collecting.keys.push(...keys);
    clearTimeout(collecting.timer);
    collecting.timer = setTimeout(collecting.send, this.reading.collectMs);
    return collecting.end;
  }

  private newBatch(): Batch<Key> {
    const { promise, resolve } = Promise.withResolvers<void>();
    const keys: Key[] = [];
    const end = promise.then(() => {
      // Skipped when a log-out has emptied the queue meanwhile.
      if (this.collecting?.keys === keys) {
        this.collecting = undefined;
        return this.requestAll(keys);
      }
      return undefined;
    });
    return { keys, send: resolve, end };
  }

  private async requestAll(keys: readonly Key[]): Promise<void> {
    const { session } = this;
    const { mostKeys = keys.length } = this.reading;
    for (let start = 0; start < keys.length && this.session === session; start += mostKeys) {
      await this.request(keys.slice(start, start + mostKeys));
    }
  }

  private async request(keys: readonly Key[], dropped = 0): Promise<void> {
    const { promise: restarted, resolve } = Promise.withResolvers<undefined>();
    const round: Round<Key> = { good: new Set(keys), again: new Set(), restart: () => resolve(undefined) };
    const before = keys.map((key) => this.heldNow(key));
    this.rounds.add(round);
    const outcome = await Promise.race([this.outcomeOf(keys), restarted]);
    // The session has ended during the request, so its outcome doesn't count.
    if (!this.rounds.delete(round)) {
      return;
    }
    if (!outcome) {
      await this.request(keys, dropped);
      return;
    }
    if ('error' in outcome) {
      this.onFailure(keys, outcome.error);
      return;
    }
    this.failures = 0;
    keys.forEach((key, index) => {
      const now = this.heldNow(key);
      if (now !== before[index]) {
        round.good.delete(key);
        round.again[now === undefined ? 'delete' : 'add'](key);
      }
    });
    const isStorm = dropped === MOST_DROPPED_ANSWERS;
    const good = keys.filter((key) => round.good.has(key) || (isStorm && round.again.has(key)));
    if (good.length) {
      this.reading.write(outcome.answer, good);
    }
    const again = keys.filter((key) => round.again.has(key));
    const done = keys.filter((key) => isStorm || !round.again.has(key));
    done.forEach((key) => this.outdated.delete(key));
    this.settle(done, 'there');
    if (isStorm) {
      // The last changes of the storm still have to be read, but callers needn't wait for that.
      this.want(again);
    } else if (again.length) {
      await this.request(again, dropped + 1);
    }
  }

  private async outcomeOf(keys: readonly Key[]): Promise<Outcome<Answer>> {
    try {
      return { answer: await untracked(() => this.reading.read(keys)) };
    } catch (error) {
      return { error };
    }
  }

  private onFailure(keys: readonly Key[], error: unknown): void {
    const { failure, isAllowed, onRefusal } = this.reading;
    this.logger.error(failure ?? 'Failed to load', keys.join(' '), error);
    if (failure && this.failures === 0 && isAllowed?.() !== false) {
      this.feedback.showError(failure, error);
    }
    keys.forEach((key) => this.errors.set(key, error));
    this.settle(keys, 'failed');
    this.failures++;
    if (!isTransientFailure(error)) {
      onRefusal?.(keys);
      return;
    }
    // The status stays "failed" during further attempts, so that screens go on offering to try again.
    const again = () => this.send(keys.filter((key) => this.retries.get(key) === timer));
    const timer = setTimeout(again, retryPause(this.failures));
    keys.forEach((key) => this.retries.set(key, timer));
  }

  private settle(keys: readonly Key[], status: LoadStatus): void {
    keys.forEach((key) => this.wanted.delete(key));
    if (status === 'there') {
      keys.forEach((key) => this.known.add(key));
    }
    this.mark(keys, status);
  }

  private mark(keys: readonly Key[], status: LoadStatus): void {
    this.statuses.update((statuses) => new Map([...statuses, ...keys.map((key) => [key, status] as const)]));
  }

  private heldNow(key: Key): unknown {
    return untracked(() => this.reading.held?.(key));
  }

  private async settled(keys: readonly Key[]): Promise<void> {
    await Promise.all(new Set(keys.map((key) => this.wanted.get(key))));
  }

  private roundsOf(keys: readonly Key[], change: (round: Round<Key>, key: Key) => void): void {
    this.rounds.forEach((round) =>
      keys.filter((key) => round.good.has(key)).forEach((key) => change(round, key)),
    );
  }
}

const orTheOne = <Key extends string>(keys: readonly Key[]) =>
  keys.length ? [...new Set(keys)] : ['' as Key];
