import { CdkMenuTrigger } from '@angular/cdk/menu';
import { Directive, inject } from '@angular/core';

/** The pointer opens a submenu before it clicks: that click must not close it again. */
@Directive({ selector: '[cdkMenuItem][cdkMenuTriggerFor]' })
export class SubmenuTriggerDirective {
  constructor() {
    const trigger = inject(CdkMenuTrigger);
    trigger.toggle = () => trigger.open();
  }
}
