import { Service, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';

import { ServiceBus } from '@client/core/bus/service-bus';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { RightPanel } from '@client/core/shell-state/right-panel';
import '@client/core/shortcuts/global-shortcut.service';

/** Whether the to-dos are open at the right of the shell. */
@Service()
export class TodosPanel {
  private readonly panel = new RightPanel('todos', 'todos-sidebar-visible', () =>
    this.openedFrom.set(undefined),
  );
  /** What had the focus when the person opened the panel, or was led to it. It then takes the focus. */
  readonly openedFrom = signal<{ readonly focused: Element | null } | undefined>(undefined);
  readonly isVisible = this.panel.isOpen;

  readonly show = (): void => {
    const { activeElement } = document;
    // A dialog keeps the focus.
    const isInDialog = activeElement?.closest('mat-dialog-container');
    this.openedFrom.set(isInDialog ? undefined : { focused: activeElement });
    this.panel.open();
  };
  readonly toggleVisibility = (): void => (this.isVisible() ? this.panel.close() : this.show());

  constructor() {
    const isOn = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableTodos);
    inject(ServiceBus).on('Todos').pipe(filter(isOn), takeUntilDestroyed()).subscribe(this.toggleVisibility);
  }
}
