import { CdkContextMenuTrigger } from '@angular/cdk/menu';
import { Directive, inject } from '@angular/core';

import { MenuFocus } from './menu-focus.service';

/** Belongs to every menu for right clicks: import it together with the trigger. */
@Directive({ selector: '[cdkContextMenuTriggerFor]' })
export class MenuFocusDirective {
  constructor() {
    const { opened, closed } = inject(CdkContextMenuTrigger);
    const focus = inject(MenuFocus);
    opened.subscribe(() => focus.follow(true));
    closed.subscribe(() => focus.follow(false));
  }
}
