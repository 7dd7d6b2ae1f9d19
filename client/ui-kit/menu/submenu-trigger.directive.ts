import { CdkMenuTrigger } from '@angular/cdk/menu';
import { Directive, inject } from '@angular/core';

/** Pointing at the item has opened the submenu, so the click that follows must not close it. */
@Directive({ selector: '[cdkMenuItem][cdkMenuTriggerFor]' })
export class SubmenuTriggerDirective {
  constructor() {
    const trigger = inject(CdkMenuTrigger);
    trigger.toggle = () => trigger.open();
  }
}
