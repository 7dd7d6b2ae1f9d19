import { MENU_AIM } from '@angular/cdk/menu';
import { Directive } from '@angular/core';

import { MenuAimService } from './menu-aim.service';

/** Goes on the menu's own element, because the menu looks for its aim only there. */
@Directive({
  selector: '[vynMenuAim]',
  exportAs: 'vynMenuAim',
  providers: [{ provide: MENU_AIM, useClass: MenuAimService }],
})
export class MenuAimDirective {}
