import { inject } from '@angular/core';

import { Feedback } from '../feedback/feedback';
import { AsSender, Senders } from '../http/senders';
import { LoggerService } from '../logging/logger.service';
import { CommandQueue, Pointless } from './command-queue';
import { Generation } from './generation';

/** Something that a person does. */
export interface Command<Result = unknown> {
  /** The ids of what it concerns. Commands on the same things go out one after the other. */
  readonly on?: readonly string[];
  /** Changes the store at once. */
  readonly show?: () => void;
  /** Takes back what `show` has changed, and only that: other things may have happened since. */
  readonly undo?: () => void;
  /** Its first request goes out for whoever has acted. Later ones need `asSender` for that. */
  readonly send: (asSender: AsSender) => Promise<Result>;
  /** Changes the store once the service has accepted it. */
  readonly done?: (result: Result) => void;
  /** The toast after a success; without one, the change itself shows that it has been made. */
  readonly success?: string | ((result: Result) => string);
  /** The toast after a failure, which adds the service's reason; missing where something else reports it. */
  readonly failure?: string | ((error: unknown) => string);
  /** The whole text for some failures, without the service's reason. Empty where a form shows them. */
  readonly explain?: (error: unknown) => string | undefined;
}

/**
 * Carries out what people do. The store changes only while it holds the same session, and toasts show only to whoever
 * has acted, in the org where they have. Create it in a field: it uses `inject`.
 */
export class Commands {
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);
  protected readonly senders = inject(Senders);

  constructor(
    /** The generation of the store that the commands change. */
    private readonly generation = new Generation(),
    private readonly queue = new CommandQueue(),
  ) {}

  /** Rejects after a failure. */
  async run<Result>(command: Command<Result>): Promise<Result> {
    const { on, show, undo, send, done, success } = command;
    const belongs = this.generation.ofCommand();
    const sender = this.senders.current();
    const asSender = this.senders.fixed(sender);
    const request = () => asSender(() => send(asSender));
    show?.();
    let result: Result;
    try {
      result = await (on ? this.queue.run(on, request) : request());
    } catch (error) {
      if (belongs()) {
        undo?.();
      }
      this.report(command, error, this.senders.isSignedIn(sender));
      throw error;
    }
    if (belongs()) {
      done?.(result);
    }
    if (success && this.senders.isSignedIn(sender)) {
      this.feedback.showSuccess(typeof success === 'string' ? success : success(result));
    }
    return result;
  }

  /** Tells whether it has worked. */
  works(command: Command): Promise<boolean> {
    return this.run(command).then(
      () => true,
      () => false,
    );
  }

  private report(
    { failure, explain }: Pick<Command, 'failure' | 'explain'>,
    error: unknown,
    isTheirs: boolean,
  ): void {
    if (error instanceof Pointless) {
      return;
    }
    const text = typeof failure === 'function' ? failure(error) : failure;
    const explained = explain?.(error);
    this.logger.error(explained || text || 'A command has failed', error);
    if (isTheirs && explained) {
      this.feedback.showError(explained);
    } else if (isTheirs && explained === undefined && text) {
      this.feedback.showError(text, error);
    }
  }
}
