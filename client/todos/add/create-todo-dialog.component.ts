import { Component, inject, viewChild } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { TodoSource } from '@common/protocol/todo-records';

import { TodosFacade } from '../state/todos.facade';
import { TodosPanel } from '../todos-panel';
import { AddTodoInputComponent, SubmittedTodo } from './add-todo-input.component';

/** Makes a to-do from a message or a chat. */
@Component({
  selector: 'halvio-create-todo-dialog',
  imports: [AddTodoInputComponent, DialogComponent],
  template: `
    <vyn-dialog
      mainTitle="Create To Do"
      primaryButtonName="Create"
      [action]="action"
      (primaryButtonClicked)="input().submit()"
    >
      <halvio-add-todo-input [embedded]="true" [autofocus]="true" (submitted)="handleSubmitted($event)" />
    </vyn-dialog>
  `,
})
export class CreateTodoDialogComponent {
  private readonly source = inject<TodoSource>(MAT_DIALOG_DATA);
  private readonly todos = inject(TodosFacade);
  private readonly panel = inject(TodosPanel);
  protected readonly input = viewChild.required(AddTodoInputComponent);
  protected readonly action = new ClosingAction();

  protected handleSubmitted({ taskTexts, groupId }: SubmittedTodo): void {
    const { type, orgId, spaceId, channelId, messageId } = this.source;
    const todo = {
      type,
      orgId,
      spaceId,
      channelId,
      messageId,
      position: { anchor: 'First' },
      tasks: taskTexts.map((text) => ({ text })),
    } as const;
    void this.action.run(async () => {
      const id = await this.todos.createTodo(todo, groupId);
      if (id && !this.panel.isVisible()) {
        this.panel.show();
      }
      return id;
    });
  }
}
