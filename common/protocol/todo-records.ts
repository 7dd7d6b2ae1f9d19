import { TextOf, textEnum } from './text-enum';

export const TodoType = textEnum('Plain', 'Message', 'Channel');
export type TodoType = TextOf<typeof TodoType>;

export const TodoPriority = textEnum('Low', 'Medium', 'High');
export type TodoPriority = TextOf<typeof TodoPriority>;

/** The two lists of each group. */
export const TodoStatus = textEnum('Pending', 'Completed');
export type TodoStatus = TextOf<typeof TodoStatus>;

/** To-dos that belong together. People have their groups across all their orgs. */
export interface TodoGroup {
  readonly id: string;
  readonly text: string;
  readonly displayOrder: number;
  readonly createdDateTime: string;
  readonly createdByUserId: string;
  /** Whether this group takes the to-dos without one. It can't be deleted or completed. */
  readonly isDefault: boolean;
  readonly isCompleted: boolean;
  readonly completedDateTime?: string;
  /** An index into the palette of the groups. */
  readonly color?: number;
  readonly isPendingCollapsed?: boolean;
  readonly isCompletedCollapsed?: boolean;
}

export interface TodoTask {
  readonly id: string;
  readonly todoId: string;
  readonly text: string;
  readonly displayOrder: number;
  readonly priority?: TodoPriority;
  readonly dueDateTime?: string;
  /** False for a day without a time; its last moment is then the due date. */
  readonly dueDateIncludesTime?: boolean;
  readonly createdDateTime: string;
  readonly completedDateTime?: string;
}

/** The message or chat from which a to-do was made. */
export interface TodoSource {
  readonly type: TodoType;
  readonly orgId: string;
  readonly spaceId?: string;
  readonly channelId?: string;
  readonly messageId?: string;
}

/** A list of tasks, perhaps made from a message or a chat. */
export interface Todo extends TodoSource {
  readonly id: string;
  readonly parentGroupId: string;
  readonly isComplete: boolean;
  readonly displayOrder: number;
  readonly tasks: readonly TodoTask[];
}

/** A place in a group: at one of its ends or behind another to-do. */
export type TodoPosition = { readonly anchor: 'First' | 'Last' } | { readonly after: string };

export interface NewTodo extends TodoSource {
  readonly position: TodoPosition;
  readonly tasks: readonly { readonly text: string }[];
}

export type NewTodoTask = Pick<TodoTask, 'text'> &
  Partial<Pick<TodoTask, 'displayOrder' | 'priority' | 'dueDateTime' | 'dueDateIncludesTime'>>;

export type TodoGroupChange = Partial<
  Pick<TodoGroup, 'text' | 'color' | 'isPendingCollapsed' | 'isCompletedCollapsed'>
>;

export type TodoTaskChange =
  | Partial<Pick<TodoTask, 'text' | 'priority' | 'dueDateTime' | 'dueDateIncludesTime'>>
  | { readonly clearPriority: true }
  | { readonly clearDueDateTime: true };

/** How many open tasks wait, over all groups. */
export interface TodoDueCounts {
  readonly pastDue: number;
  readonly dueSoon: number;
}

/** A task is due, or will be soon. */
export interface TodoReminder {
  readonly type: 'TodoTaskDueSoon' | 'TodoTaskDue';
  readonly taskId: string;
  readonly taskText: string;
  readonly dueDateTime: string;
  readonly dueDateIncludesTime?: boolean;
  readonly isSoundMuted: boolean;
}

/** What happens to the to-dos of a person, in any of their windows. */
export type TodoSocketMessage =
  | { readonly type: 'TodoCreated'; readonly todoId: string; readonly parentGroupId: string }
  | { readonly type: 'TodoUpdated' | 'TodoDeleted'; readonly todoId: string }
  | { readonly type: 'TodoReordered'; readonly todoId: string; readonly parentGroupId?: string }
  | {
      readonly type: 'TodoGroupCreated' | 'TodoGroupUpdated' | 'TodoGroupCompleted' | 'TodoGroupDeleted';
      readonly groupId: string;
    }
  | { readonly type: 'TodoGroupsReordered' }
  | {
      readonly type:
        | 'TodoTaskCreated'
        | 'TodoTaskUpdated'
        | 'TodoTaskCompleted'
        | 'TodoTaskUncompleted'
        | 'TodoTaskDeleted'
        | 'TodoTasksReordered';
      readonly todoId: string;
    }
  | { readonly type: 'TodoTaskMoved'; readonly sourceTodoId: string; readonly targetTodoId: string }
  /** The service has numbered the to-dos of a group anew. */
  | { readonly type: 'TodosRebalanced'; readonly parentGroupId: string }
  | TodoReminder;
