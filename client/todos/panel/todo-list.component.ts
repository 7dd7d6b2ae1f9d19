import {
  CdkDrag,
  CdkDragDrop,
  CdkDragPlaceholder,
  CdkDragPreview,
  CdkDropList,
  moveItemInArray,
} from '@angular/cdk/drag-drop';
import { Component, afterNextRender, computed, effect, inject, input, signal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { isTemporary } from '@client/core/facade/command-queue';
import { EventUtils } from '@client/core/utils/event-utils';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { ReturnFocusDirective } from '@client/ui-kit/field/return-focus.directive';
import { Todos_Duotone } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { TodoGroup, TodoStatus } from '@common/protocol/todo-records';

import { TodoGroupComponent } from '../group/todo-group.component';
import { TodosFacade } from '../state/todos.facade';
import { UnsavedItem, UnsavedTexts } from '../state/unsaved-texts';
import { DraggedDirective, DropZones } from './drop-zones';

/** How long a group takes to leave the list. */
const LEAVE_MS = 300;

/** A group that is being named, or one that couldn't be saved. */
type NewGroup = Pick<UnsavedItem, 'key'> & Partial<UnsavedItem>;

/** Groups with their open to-dos, or with their completed ones. */
@Component({
  selector: 'halvio-todo-list',
  imports: [
    CdkDrag,
    CdkDragPlaceholder,
    CdkDragPreview,
    CdkDropList,
    DraggedDirective,
    FocusOnShowDirective,
    LoadStateComponent,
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
  private readonly unsaved = inject(UnsavedTexts);
  private readonly personId = inject(AuthFacade).currentPersonId;

  protected readonly icons = { Todos_Duotone };
  private readonly isPending = computed(() => this.status() === TodoStatus.Pending);
  protected readonly newGroups = computed((): readonly NewGroup[] =>
    this.isPending()
      ? [
          ...(this.todos.creatingGroup() ? [{ key: 'new' }] : []),
          ...this.unsaved.newIn(this.personId() ?? ''),
        ]
      : [],
  );

  protected readonly shownGroups = inject(DropZones).still(this.groups);
  /** All groups, those of the other list included. */
  private readonly allGroups = computed(() =>
    this.todos.groups().map(({ id, text }) => ({ key: this.todos.trackKey(id), text })),
  );
  protected readonly hasOtherGroups = computed(() => this.shownGroups().length > 1);
  protected readonly canReorderGroups = computed(() => this.isPending() && this.hasOtherGroups());
  /** Whether a new group is animated. Those that stand in the list from the start aren't. */
  private readonly animateEntries = signal(false);
  protected readonly viewModel = computed(() =>
    this.shownGroups().map((group) => {
      const hideHeader = group.isDefault && !this.hasOtherGroups() && !this.todos.groupsShown();
      return {
        group,
        id: this.todos.trackKey(group.id),
        hideHeader,
        hideEmpty: (hideHeader || !this.isPending()) && this.isEmptyGroup(group.id),
        // A new group takes the place of the row in which it was named.
        enterClass: this.animateEntries() && !isTemporary(group.id) ? 'vyn-collapse-enter-vertical' : '',
      };
    }),
  );
  private readonly isEmpty = computed(() => this.viewModel().every(({ hideEmpty }) => hideEmpty));
  protected readonly shouldShowEmpty = signal(true);

  constructor() {
    afterNextRender(() => this.animateEntries.set(true));
    effect(() => this.unsaved.dropCreated(this.personId() ?? '', this.allGroups()));
    let hadGroups = false;
    effect((onCleanup) => {
      if (!this.isEmpty()) {
        hadGroups = true;
        this.shouldShowEmpty.set(false);
      } else if (hadGroups) {
        // Waits until the last group has left.
        const timer = setTimeout(() => this.shouldShowEmpty.set(true), LEAVE_MS);
        onCleanup(() => clearTimeout(timer));
      }
    });
  }

  private isEmptyGroup(groupId: string): boolean {
    const status = this.status();
    return this.todos.allLoaded(groupId, status) && !this.todos.todosOfGroup(groupId, status).length;
  }

  protected onGroupDrop({ previousIndex, currentIndex, container }: CdkDragDrop<readonly TodoGroup[]>): void {
    if (previousIndex !== currentIndex) {
      const ids = container.data.map(({ id }) => id);
      moveItemInArray(ids, previousIndex, currentIndex);
      void this.todos.reorderGroups(ids);
    }
  }

  protected onNewGroupKey(event: KeyboardEvent, group: NewGroup): void {
    if (EventUtils.isComposing(event)) {
      return;
    }
    if (event.key === 'Enter') {
      this.confirmNewGroup(group, (event.target as HTMLInputElement).value);
    } else if (event.key === 'Escape') {
      EventUtils.preventBubble(event);
      this.close(group);
    }
  }

  protected leaveNewGroup(group: NewGroup, field: HTMLInputElement): void {
    // The field keeps the focus while the person only looks at another window, maybe for the name.
    if (field !== document.activeElement && field.value !== group.text) {
      this.confirmNewGroup(group, field.value);
    }
  }

  protected confirmNewGroup(group: NewGroup, text: string): void {
    // A field that disappears loses the focus as well, and has been saved or cancelled by then.
    if (this.newGroups().some(({ key }) => key === group.key)) {
      this.close(group);
      void this.create(text.trim());
    }
  }

  private async create(text: string): Promise<void> {
    const personId = this.personId() ?? '';
    const besides = this.allGroups().map(({ key }) => key);
    if (text && !(await this.todos.createGroup(text))) {
      this.unsaved.keepNew(personId, { text, after: 0, besides });
    }
  }

  private close({ key, text }: NewGroup): void {
    if (text === undefined) {
      this.todos.cancelCreateGroup();
    } else {
      this.unsaved.dropNew(this.personId() ?? '', key);
    }
  }
}
