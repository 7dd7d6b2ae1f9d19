import { Service, signal } from '@angular/core';

import { withoutKey } from '@client/core/utils/without-key';

/** A task that couldn't be created. */
export interface UnsavedTask {
  readonly key: string;
  readonly text: string;
  /** It stands behind all tasks up to this display order. */
  readonly after: number;
}

/**
 * What people typed and the service didn't take. It outlasts the card, which goes when it is scrolled away, and is
 * found by the row keys of tasks and to-dos, so that only their owner sees it.
 */
@Service()
export class UnsavedTexts {
  private readonly edits = signal<ReadonlyMap<string, string>>(new Map());
  private readonly tasks = signal<ReadonlyMap<string, readonly UnsavedTask[]>>(new Map());

  // These read signals, so that templates and `computed` follow them.
  readonly editOf = (taskKey: string) => this.edits().get(taskKey);
  readonly tasksOf = (todoKey: string) => this.tasks().get(todoKey) ?? [];

  keepEdit(taskKey: string, text: string): void {
    this.edits.update((edits) => new Map(edits).set(taskKey, text));
  }

  dropEdit(taskKey: string): void {
    if (this.edits().has(taskKey)) {
      this.edits.update((edits) => withoutKey(edits, taskKey));
    }
  }

  keepTask(todoKey: string, text: string, after: number): void {
    const task = { key: crypto.randomUUID(), text, after };
    this.tasks.update((tasks) => new Map(tasks).set(todoKey, [...(tasks.get(todoKey) ?? []), task]));
  }

  dropTask(todoKey: string, taskKey: string): void {
    const left = this.tasksOf(todoKey).filter(({ key }) => key !== taskKey);
    if (left.length < this.tasksOf(todoKey).length) {
      this.tasks.update((tasks) => new Map(tasks).set(todoKey, left));
    }
  }
}
