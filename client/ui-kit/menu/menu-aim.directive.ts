import { MENU_AIM } from '@angular/cdk/menu';
import { Directive } from '@angular/core';

import { MenuAimService } from './menu-aim.service';

/** Stands on the menu's own element, the only place where the menu looks for its aim. */
@Directive({
  selector: '[vynMenuAim]',
  exportAs: 'vynMenuAim',
  providers: [{ provide: MENU_AIM, useClass: MenuAimService }],
})
export class MenuAimDirective {}
