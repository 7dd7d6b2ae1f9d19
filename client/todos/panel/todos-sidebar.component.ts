import { Component, computed, inject, linkedSignal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { PanelHeaderComponent } from '@client/ui-kit/aside/panel-header.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { KeepFocusDirective } from '@client/ui-kit/field/keep-focus.directive';
import { FolderAdd_Fill, Todos_Duotone } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';

import { AddTodoInputComponent } from '../add/add-todo-input.component';
import { DraftService } from '../add/draft.service';
import { TodosFacade } from '../state/todos.facade';
import { TodosPanel } from '../todos-panel';
import { NearViewportDirective } from './near-view.directive';
import { TodoListComponent } from './todo-list.component';

/** The panel with everything that the person has to do, in all of their orgs. */
@Component({
  selector: 'halvio-todos-sidebar',
  imports: [
    AddTodoInputComponent,
    ButtonComponent,
    FadeComponent,
    LoadStateComponent,
    MatTooltip,
    NearViewportDirective,
    PanelHeaderComponent,
    TodoListComponent,
  ],
  templateUrl: './todos-sidebar.component.html',
  styleUrl: './todos-sidebar.component.scss',
  hostDirectives: [KeepFocusDirective],
})
export class TodosSidebarComponent {
  protected readonly todos = inject(TodosFacade);
  protected readonly panel = inject(TodosPanel);
  private readonly dialogs = inject(DialogService);
  private readonly drafts = inject(DraftService);

  protected readonly icons = { FolderAdd_Fill, Todos_Duotone };
  /**
   * Groups have fields of their own. The one for all stays until what was begun in it is sent and the person has left it.
   * Afterwards it is only hidden: a new one would take the keyboard whenever the last group goes.
   */
  protected readonly hasInput = computed(
    () => !this.todos.groupsShown() || this.drafts.tasksDraft().hasText(),
  );
  /** Most people look at their open to-dos only, so the completed ones are built when they are wanted first. */
  protected readonly hasCompletedList = linkedSignal<boolean, boolean>({
    source: this.todos.showCompleted,
    computation: (isShown, before) => isShown || Boolean(before?.value),
  });

  protected deleteAllCompleted(): void {
    void this.dialogs.confirm(
      {
        title: 'Delete completed to dos',
        message: 'Delete every completed to do across all groups? This cannot be undone.',
        dangerButton: 'Delete all',
      },
      () => void this.todos.deleteAllCompletedTodos(),
    );
  }
}
