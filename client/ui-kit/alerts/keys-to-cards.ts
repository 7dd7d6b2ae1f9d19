import { InteractivityChecker } from '@angular/cdk/a11y';
import { DOCUMENT, inject } from '@angular/core';

/** What the Tab key meets at both ends of a dialog, which sends it back to the other end. */
const DIALOG_END = '.cdk-focus-trap-anchor';
/** Cards, and a running call that has to stay in reach. */
const CARDS = '.active-alert, .above-dialogs';

/**
 * Dialogs keep the Tab key to themselves, but a call that rings, a visitor who knocks or an open microphone can't wait
 * for their end: behind a dialog's last control come the cards, the newest first, and after them its first one again.
 */
export function leadKeysToCards(): void {
  const document = inject(DOCUMENT);
  const checker = inject(InteractivityChecker);
  const controls = () =>
    [...document.querySelectorAll<HTMLElement>(CARDS)]
      .reverse()
      .flatMap((card) => [...card.querySelectorAll<HTMLElement>('*')])
      .filter((element) => checker.isFocusable(element) && checker.isTabbable(element));

  document.addEventListener(
    'focus',
    (event) => {
      const { target, relatedTarget } = event;
      const isEnd = target instanceof Element && target.matches(`mat-dialog-container ~ ${DIALOG_END}`);
      const comesFromDialog =
        relatedTarget instanceof Element && relatedTarget.closest('mat-dialog-container');
      const [first] = isEnd && comesFromDialog ? controls() : [];
      if (first) {
        event.stopImmediatePropagation();
        first.focus();
      }
    },
    { capture: true },
  );
  document.addEventListener('keydown', (event) => {
    const ends = [...document.querySelectorAll<HTMLElement>(`:has(> mat-dialog-container) > ${DIALOG_END}`)];
    const all = controls();
    const place = all.indexOf(event.target as HTMLElement);
    if (event.key === 'Tab' && place >= 0 && ends.length > 0) {
      event.preventDefault();
      (all[place + (event.shiftKey ? -1 : 1)] ?? ends.at(event.shiftKey ? -2 : -1))?.focus();
    }
  });
}
