import { MENU_STACK } from '@angular/cdk/menu';
import { Directive } from '@angular/core';

/** Menus opened inside start stacks of their own: they and the menus around the region don't close each other. */
@Directive({
  selector: '[vynIsolateMenuStacks]',
  providers: [{ provide: MENU_STACK, useValue: null }],
})
export class IsolateMenuStacksDirective {}
