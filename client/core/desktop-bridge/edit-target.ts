import { Service, inject } from '@angular/core';

import { WindowToken } from '../environment/window-token';

const FIELDS = 'input, textarea, [contenteditable="true"]';
const MENUS = '.file-menu, .vyn-menu';

/** Remembers where a person was before the app's menu took the focus: that is what its edit commands mean. */
@Service()
export class EditTarget {
  private readonly document = inject(WindowToken).document;
  private element: Element | undefined;

  constructor() {
    this.document.addEventListener('focusin', ({ target }) => this.remember(target as Element));
    this.document.addEventListener('selectionchange', () => {
      const selection = this.document.getSelection();
      const anchor = selection?.isCollapsed ? null : selection?.anchorNode;
      this.remember(anchor instanceof Element ? anchor : anchor?.parentElement);
    });
  }

  /** Runs the command there, once the menu has closed and given the focus back. */
  run(command: () => void): void {
    const element = this.element;
    setTimeout(() => {
      if (element instanceof HTMLElement) {
        element.focus();
      }
      command();
    });
  }

  private remember(element: Element | null | undefined): void {
    if (element?.isConnected && !element.closest(MENUS)) {
      // A selection begins somewhere inside the field that takes the focus.
      this.element = element.closest(FIELDS) ?? element;
    }
  }
}
