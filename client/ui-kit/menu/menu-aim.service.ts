import { FocusableElement, Menu, MenuAim, PointerFocusTracker, Toggler } from '@angular/cdk/menu';
import { DOCUMENT, OnDestroy, Service, inject } from '@angular/core';
import { Subscription } from 'rxjs';

import { Box, Point, isInside } from '../geometry';
import { isAimingAt } from './menu-aim';

const DECISION_MS = 500;

/** Keeps a submenu open while the pointer travels towards it across other items. One for each menu. */
@Service({ autoProvided: false })
export class MenuAimService implements MenuAim, OnDestroy {
  private readonly document = inject(DOCUMENT);
  private menu: Menu | undefined;
  private exits: Subscription | undefined;

  private pointer: Point | undefined;
  /** Where the pointer left the item with the open submenu, and where the submenu was then. */
  private anchor: Point | undefined;
  private submenu: Box | undefined;

  private pending: (() => void) | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  private readonly trackPointer = (event: MouseEvent) => {
    this.pointer = { x: event.clientX, y: event.clientY };
  };

  initialize(menu: Menu, pointerTracker: PointerFocusTracker<FocusableElement & Toggler>): void {
    this.menu = menu;
    // `initialize` may run several times; adding the same listener again has no effect.
    this.document.addEventListener('mousemove', this.trackPointer);
    this.exits?.unsubscribe();
    this.exits = pointerTracker.exited.subscribe((item) => {
      const submenu = item.getMenu();
      if (!submenu || !this.pointer) {
        return;
      }
      this.anchor = this.pointer;
      this.submenu = submenu.nativeElement.getBoundingClientRect();
    });
  }

  toggle(doToggle: () => void): void {
    if (this.menu?.orientation === 'horizontal') {
      doToggle();
    } else if (isAimingAt(this.submenu, this.pointer, this.anchor)) {
      clearTimeout(this.timer);
      this.pending = doToggle;
      this.timer = setTimeout(() => this.decide(), DECISION_MS);
    } else {
      this.run(doToggle);
    }
  }

  ngOnDestroy(): void {
    this.document.removeEventListener('mousemove', this.trackPointer);
    this.exits?.unsubscribe();
    this.forgetPending();
  }

  /** If the pointer has stopped on another item of the menu, that item takes over. */
  private decide(): void {
    const { pending, pointer, menu } = this;
    if (pending && pointer && menu && isInside(pointer, menu.nativeElement.getBoundingClientRect())) {
      this.run(pending);
    } else {
      this.forgetPending();
    }
  }

  private run(doToggle: () => void): void {
    this.forgetPending();
    this.anchor = undefined;
    this.submenu = undefined;
    doToggle();
  }

  private forgetPending(): void {
    clearTimeout(this.timer);
    this.pending = undefined;
  }
}
