/** Puts a popover above everything that has opened since: the browser shows what was opened last on top. */
export function raise(popover: HTMLElement): void {
  if (popover.matches(':popover-open')) {
    popover.hidePopover();
  }
  popover.showPopover();
}
