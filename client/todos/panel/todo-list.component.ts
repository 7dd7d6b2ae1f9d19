import {
  CdkDrag,
  CdkDragDrop,
  CdkDragPlaceholder,
  CdkDragPreview,
  CdkDropList,
  moveItemInArray,
} from '@angular/cdk/drag-drop';
import { Component, afterNextRender, computed, effect, inject, input, signal } from '@angular/core';

import { TodoGroup, TodoStatus } from '@client/core/records/todo-records';
import { EventUtils } from '@client/core/utils/event-utils';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { ReturnFocusDirective } from '@client/ui-kit/field/return-focus.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { TodoGroupComponent } from '../group/todo-group.component';
import { TodosFacade } from '../state/todos.facade';
import { isTemporary } from '../state/todos-state';
import { DropZones } from './drop-zones';

/** How long a group takes to leave the list. */
const LEAVE_MS = 300;

/** Groups with their open to-dos, or with their completed ones. */
@Component({
  selector: 'halvio-todo-list',
  imports: [
    CdkDrag,
    CdkDragPlaceholder,
    CdkDragPreview,
    CdkDropList,
    FocusOnShowDirective,
    LoaderComponent,
    ReturnFocusDirective,
    TodoGroupComponent,
  ],
  templateUrl: './todo-list.component.html',
  styleUrl: './todo-list.component.scss',
  providers: [DropZones],
})
export class TodoListComponent {
  readonly groups = input.required<readonly TodoGroup[]>();
  readonly status = input.required<TodoStatus>();
  readonly emptyText = input('');
  readonly isLoading = input(false);

  private readonly todos = inject(TodosFacade);

  private readonly isPending = computed(() => this.status() === TodoStatus.Pending);
  protected readonly showNewGroupRow = computed(() => this.isPending() && this.todos.creatingGroup());
  /** What the row for a new group begins with: a name that couldn't be saved. */
  protected readonly newName = signal('');
  private isCancelled = false;

  protected readonly hasOtherGroups = computed(() => this.groups().length > 1);
  protected readonly canReorderGroups = computed(() => this.isPending() && this.hasOtherGroups());
  /** What stands in the list from the start doesn't arrive. */
  private readonly animateEntries = signal(false);
  protected readonly viewModel = computed(() =>
    this.groups().map((group) => ({
      group,
      id: this.todos.trackKey(group.id),
      hideHeader: !this.hasOtherGroups() && group.isDefault,
      hideEmpty: !this.isPending() && this.hasNoCompleted(group.id),
      // A new group takes the place of the row in which it was named.
      enterClass: this.animateEntries() && !isTemporary(group.id) ? 'vyn-collapse-enter-vertical' : '',
    })),
  );
  private readonly isEmpty = computed(() => this.viewModel().every(({ hideEmpty }) => hideEmpty));
  protected readonly shouldShowEmpty = signal(true);

  constructor() {
    afterNextRender(() => this.animateEntries.set(true));
    let hadGroups = false;
    effect((onCleanup) => {
      if (!this.isEmpty()) {
        hadGroups = true;
        this.shouldShowEmpty.set(false);
      } else if (hadGroups) {
        // The last group is still on its way out.
        const timer = setTimeout(() => this.shouldShowEmpty.set(true), LEAVE_MS);
        onCleanup(() => clearTimeout(timer));
      }
    });
  }

  private hasNoCompleted(groupId: string): boolean {
    const { todos } = this;
    return (
      todos.allLoaded(groupId, TodoStatus.Completed) &&
      !todos.todosOfGroup(groupId, TodoStatus.Completed).length
    );
  }

  protected onGroupDrop({ previousIndex, currentIndex }: CdkDragDrop<unknown>): void {
    if (previousIndex !== currentIndex) {
      const ids = this.groups().map(({ id }) => id);
      moveItemInArray(ids, previousIndex, currentIndex);
      void this.todos.reorderGroups(ids);
    }
  }

  protected onNewGroupKey(event: KeyboardEvent): void {
    if (EventUtils.isComposing(event)) {
      return;
    }
    if (event.key === 'Enter') {
      (event.target as HTMLElement).blur();
    } else if (event.key === 'Escape') {
      EventUtils.preventBubble(event);
      // The field disappears and so loses the focus, which would save its name.
      this.isCancelled = true;
      this.close();
    }
  }

  protected async confirmNewGroup(text: string): Promise<void> {
    const name = text.trim();
    if (this.isCancelled || !name) {
      this.isCancelled = false;
      this.close();
    } else if (!(await this.todos.createGroup(name))) {
      this.newName.set(name);
      this.todos.beginCreateGroup();
    }
  }

  private close(): void {
    this.newName.set('');
    this.todos.cancelCreateGroup();
  }
}
