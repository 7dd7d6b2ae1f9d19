import { Service } from '@angular/core';

import { RightPanel } from '@client/core/shell-state/right-panel';

/** Whether the to-dos are open. Apart from their data, which loads only when somebody wants to see it. */
@Service()
export class TodosPanel {
  readonly panel = new RightPanel('todos', 'todos-sidebar-visible');
}
