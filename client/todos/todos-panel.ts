import { Service } from '@angular/core';

import { RightPanel } from '@client/core/shell-state/right-panel';

/** Whether the to-dos are open at the right of the shell. */
@Service()
export class TodosPanel {
  readonly panel = new RightPanel('todos', 'todos-sidebar-visible');
  readonly isVisible = this.panel.isOpen;

  readonly show = (): void => this.panel.open();
  readonly toggleVisibility = (): void => this.panel.toggle();
}
