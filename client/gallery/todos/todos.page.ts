import { Component, inject } from '@angular/core';

import { TodosApi } from '@client/todos/api/todos-api';
import { TodosSidebarComponent } from '@client/todos/panel/todos-sidebar.component';
import { TodosFacade } from '@client/todos/state/todos.facade';

import { SampleTodos } from './sample-todos';

/** The panel of the to-dos with made-up ones; `?width=600` makes it wider. */
@Component({
  selector: 'gallery-todos',
  imports: [TodosSidebarComponent],
  template: `<halvio-todos-sidebar [style.width.px]="width" />`,
  styles: `
    halvio-todos-sidebar {
      height: calc(100vh - 180px);
      margin: 8px 20px;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-175);
    }
  `,
  providers: [TodosFacade, { provide: TodosApi, useClass: SampleTodos }],
  host: { role: 'main' },
})
export class TodosPage {
  /**
   * Read once when the page is created; without the parameter the panel is 380 pixels wide.
   */
  protected readonly width = Number(new URLSearchParams(location.search).get('width') ?? 380);

  constructor() {
    void inject(TodosFacade).loadGroups();
  }
}
