import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';

/** Screen readers send only clicks, and dictated text comes without keys. */
const SIGNS = ['pointerdown', 'pointermove', 'wheel', 'touchmove', 'keydown', 'click', 'input'];
const LONGEST_PAUSE_MS = 60_000;

/** Knows whether somebody is at the page, which also does things by itself, such as marking new messages as read. */
@Service()
export class PageUse {
  private lastSignAt = Date.now();

  constructor() {
    const document = inject(DOCUMENT);
    const note = () => {
      this.lastSignAt = Date.now();
    };
    SIGNS.forEach((sign) => document.addEventListener(sign, note, { capture: true, passive: true }));
    inject(DestroyRef).onDestroy(() =>
      SIGNS.forEach((sign) => document.removeEventListener(sign, note, { capture: true })),
    );
  }

  get isUnattended(): boolean {
    return Date.now() - this.lastSignAt > LONGEST_PAUSE_MS;
  }
}
