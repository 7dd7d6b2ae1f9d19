/*
 * Generates groups and to-dos in memory, in amounts taken from the page's address. Every variation
 * follows from the index by remainders, so the same address gives the same set, apart from due
 * dates, which count from now. The groups must exist before the to-dos, because `sample` spreads
 * the to-dos over them.
 */
import { Injectable } from '@angular/core';

import { FakeTodosApi, groupOf, todoOf } from '@client/todos/testing/fake-todos-api';
import { Todo, TodoPriority, TodoTask } from '@common/protocol/todo-records';

const HOUR_MS = 3_600_000;
const GROUPS = [
  'General',
  'Move to the new office',
  'A group whose name is longer than the panel is wide',
  'Trip',
];
const TEXTS = [
  'Send the offer to Northwind',
  'Ask Mara whether the new screens keep the order of the fields or follow the design of last week',
  'Book a room',
  'Read https://example.com/an-address/that-has-no-place/where-it-could-break/and-goes-on-and-on-and-on',
  'Water the plants',
];
const DUE_IN_HOURS = [-30, 3, 60];

const options = new URLSearchParams(location.search);
const option = (name: string, otherwise: number) => Number(options.get(name) ?? otherwise);
const accept = () => Promise.resolve();

/** Made-up to-dos: `?todos=500&groups=9` says how many, with `failing` nothing can be changed. */
@Injectable()
export class SampleTodos extends FakeTodosApi {
  /**
   * Groups beyond the four listed names are called by their index, such as "Group 4". Only the
   * first is the default.
   */
  override groups = Array.from({ length: option('groups', 4) }, (_, index) =>
    groupOf(`group-${index}`, {
      text: GROUPS[index] ?? `Group ${index}`,
      displayOrder: index,
      isDefault: index === 0,
      color: index % 9,
    }),
  );
  /**
   * Has to stay below `groups`, whose length `sample` reads.
   */
  override todos = Array.from({ length: option('todos', 20) }, (_, index) => this.sample(index));
  /**
   * The mere presence of the parameter is enough; its value isn't read.
   */
  override isDown = options.has('failing');

  /**
   * Fixed numbers, not counted from the samples.
   */
  readonly getTodoDueCounts = () => Promise.resolve({ pastDue: 1, dueSoon: 2 });

  // The page shows these changes by itself and doesn't read them again.
  readonly updateTodoGroup = accept;
  readonly completeTodoGroup = accept;
  readonly reorderGroups = accept;
  readonly deleteTodoGroup = accept;
  readonly deleteAllCompletedTodos = accept;
  readonly reorderTodo = accept;
  readonly deleteTask = accept;
  readonly moveTask = accept;

  private sample(index: number): Todo {
    // Takes one to three texts from a moving start. Index 7 starts at 2 and takes two, the third
    // and fourth text; index 4 asks for two but gets one, as the list ends there.
    const texts = TEXTS.slice(index % 5, (index % 5) + 1 + (index % 3));
    const todo = todoOf(`sample-${index}`, index, ...texts);
    // True for 6, 13, 20 and so on.
    const isComplete = index % 7 === 6;
    const tasks = todo.tasks.map((task, place) => ({
      ...task,
      ...(index % 4 === 1 ? { priority: Object.values(TodoPriority)[place] } : {}),
      ...(place === 0 ? dueDate(index) : {}),
      ...(isComplete ? { completedDateTime: task.createdDateTime } : {}),
    }));
    return { ...todo, parentGroupId: `group-${index % this.groups.length}`, isComplete, tasks };
  }
}

/**
 * Gives a due date to three of every five to-dos. Index 5 has remainder 0, so it was due 30 hours
 * ago, and being odd it has no time of day; remainders 3 and 4 find no hours and add nothing.
 */
function dueDate(index: number): Partial<TodoTask> {
  const hours = DUE_IN_HOURS[index % 5];
  return hours === undefined
    ? {}
    : {
        dueDateTime: new Date(Date.now() + hours * HOUR_MS).toISOString(),
        dueDateIncludesTime: index % 2 === 0,
      };
}
