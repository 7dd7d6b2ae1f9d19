import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';

import { Pointless } from './command-queue';
import { GROUPS, TodoReader } from './todo-reader';
import { TodoStore } from './todo-store';
import { TodosState } from './todos-state';

/** Something that a person does to their to-dos. */
export interface Command<Result> {
  /** The ids of what it concerns. Commands on the same things go out one after the other. */
  readonly on: readonly string[];
  /** Shows the change at once. */
  readonly apply: (state: TodosState) => TodosState;
  /** Takes back what `apply` has changed, and only that: other things may have happened since. */
  readonly undo: (state: TodosState) => TodosState;
  readonly send: () => Promise<Result>;
  /** The text of the toast after a failure. */
  readonly failure: string;
}

/** Carries out all commands on to-dos in the same way. Create it in a field: it uses `inject`. */
export class CommandRunner {
  private readonly personId = inject(AuthFacade).currentPersonId;
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  constructor(
    private readonly store: TodoStore,
    private readonly reader: TodoReader,
  ) {}

  /** Resolves to the answer of the service, or to nothing after a failure, which the person is told. */
  async run<Result>({ on, apply, undo, send, failure }: Command<Result>): Promise<Result | undefined> {
    const { queue, update, generation } = this.store;
    const belongs = generation.ofCommand();
    const personId = this.personId();
    update(apply);
    try {
      return await queue.run(on, () => {
        if (this.personId() !== personId) {
          throw new Pointless('Somebody else is signed in by now.');
        }
        return send();
      });
    } catch (error) {
      const isNews = !(error instanceof Pointless);
      if (isNews) {
        this.logger.error(`[TodosFacade] ${failure}`, error);
      }
      if (belongs()) {
        update(undo);
        if (isNews) {
          this.feedback.showError(failure, error);
          this.readAgain(on);
        }
      }
      return undefined;
    }
  }

  private readAgain(ids: readonly string[]): void {
    if (ids.includes(GROUPS)) {
      this.reader.catchUp();
    } else {
      ids.forEach((id) => void this.reader.refreshTodo(id));
    }
  }
}
