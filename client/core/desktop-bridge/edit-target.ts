import { Service, inject } from '@angular/core';

import type { EditRole } from '@common/desktop/desktop-bridge';

import { WindowToken } from '../environment/window-token';
import { desktopBridge } from './desktop-bridge-of-page';

/** The edit commands that an element carries out itself. */
export type EditHandlers = Partial<Record<EditRole, () => void>>;

const FIELDS = 'input, textarea, [contenteditable="true"]';
const FOCUSABLE = 'a, button, [tabindex]';
const MENUS = '.file-menu, .vyn-menu';

/**
 * Remembers which element had the focus before a menu took it, since the menu's edit commands are meant for that
 * element.
 */
@Service()
export class EditTarget {
  private readonly document = inject(WindowToken).document;
  private readonly handlers = new Map<Element, EditHandlers>();
  private element: Element | undefined;

  constructor() {
    if (desktopBridge()) {
      this.document.addEventListener('focusin', ({ target }) => this.remember(target as Element));
      this.document.addEventListener('selectionchange', () => {
        const selection = this.document.getSelection();
        const anchor = selection?.isCollapsed ? null : selection?.anchorNode;
        this.remember(anchor instanceof Element ? anchor : anchor?.parentElement);
      });
    }
  }

  /**
   * Registers an element that carries out edit commands itself, and returns the function that removes it.
   * `former` is a field that it replaces: a menu that was opened there is now meant for this one.
   */
  registerEditableTarget(element: Element, handlers: EditHandlers, former?: Element): () => void {
    this.handlers.set(element, handlers);
    if (former && this.element === former) {
      this.remember(element.querySelector(FIELDS));
    }
    return () => this.handlers.delete(element);
  }

  performRole(role: EditRole): void {
    this.returnTo((element) => {
      const own = [...this.handlers].find(([target]) => element && target.contains(element))?.[1][role];
      if (own) {
        own();
      } else {
        desktopBridge()?.performRole(role);
      }
    });
  }

  /** Gives the element the focus back once the menu has closed, and runs the command there. */
  returnTo(command: (element: Element | undefined) => void): void {
    const element = this.element;
    setTimeout(() => {
      if (element instanceof HTMLElement) {
        element.focus({ preventScroll: true });
      }
      command(element);
    });
  }

  /** Returns the focus after a menu has closed, unless the person has already gone on elsewhere. */
  takeFocusBack(): void {
    const focused = this.document.activeElement;
    if (this.element instanceof HTMLElement && (focused === this.document.body || focused?.closest(MENUS))) {
      this.element.focus({ preventScroll: true });
    }
  }

  private remember(element: Element | null | undefined): void {
    if (element?.isConnected && !element.closest(MENUS)) {
      // The selection may begin at an element inside the one that can take the focus.
      this.element = element.closest(FIELDS) ?? element.closest(FOCUSABLE) ?? element;
    }
  }
}
