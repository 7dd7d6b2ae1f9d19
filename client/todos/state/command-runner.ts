import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Pointless } from '@client/core/facade/command-queue';
import { Commands } from '@client/core/facade/commands';
import { AsSender } from '@client/core/http/senders';

import { GROUPS, TodoReader } from './todo-reader';
import { TodoStore } from './todo-store';
import { TodosState } from './todos-state';

/** Something that a person does to their to-dos. */
export interface TodoCommand<Result> {
  /** The ids of what it concerns. Commands on the same things go out one after the other. */
  readonly on: readonly string[];
  /** Shows the change at once. */
  readonly apply: (state: TodosState) => TodosState;
  /** Takes back what `apply` has changed, and only that: other things may have happened since. */
  readonly undo: (state: TodosState) => TodosState;
  readonly send: (asSender: AsSender) => Promise<Result>;
  /** The text of the toast after a failure. */
  readonly failure: string;
}

/** Carries out all commands on to-dos in the same way. Create it in a field: it uses `inject`. */
export class CommandRunner {
  private readonly personId = inject(AuthFacade).currentPersonId;
  private readonly commands: Commands;

  constructor(
    private readonly store: TodoStore,
    private readonly reader: TodoReader,
  ) {
    this.commands = new Commands(store.generation, store.queue);
  }

  /** Resolves to the answer of the service, or to nothing after a failure, which the person is told. */
  async run<Result>({ on, apply, undo, send, failure }: TodoCommand<Result>): Promise<Result | undefined> {
    const { update, generation } = this.store;
    const belongs = generation.ofCommand();
    const personId = this.personId();
    try {
      return await this.commands.run({
        on,
        show: () => update(apply),
        undo: () => update(undo),
        send: (asSender) => {
          if (this.personId() !== personId) {
            throw new Pointless('Somebody else is signed in by now.');
          }
          return send(asSender);
        },
        failure,
      });
    } catch (error) {
      if (belongs() && !(error instanceof Pointless)) {
        this.readAgain(on);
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
