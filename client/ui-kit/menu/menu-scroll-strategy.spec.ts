import { CdkContextMenuTrigger, CdkMenu, CdkMenuItem, MENU_SCROLL_STRATEGY } from '@angular/cdk/menu';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { menuScrollStrategy } from './menu-scroll-strategy';

@Component({
  imports: [CdkContextMenuTrigger, CdkMenu, CdkMenuItem],
  template: `
    <p [cdkContextMenuTriggerFor]="menu">Row</p>
    <ng-template #menu
      ><menu cdkMenu><li cdkMenuItem>Open</li></menu></ng-template
    >
  `,
})
class PageComponent {}

it('a menu is in its place before the button that has opened it can be released', async () => {
  TestBed.configureTestingModule({
    providers: [{ provide: MENU_SCROLL_STRATEGY, useFactory: menuScrollStrategy }],
  });
  const page = TestBed.createComponent(PageComponent);
  await page.whenStable();
  const row = page.nativeElement.querySelector('p') as HTMLElement;
  row.dispatchEvent(new MouseEvent('contextmenu', { button: 2 }));
  await Promise.resolve();
  const box = document.querySelector<HTMLElement>('.cdk-overlay-connected-position-bounding-box');
  // Nothing has a size in this test, so the place is always the corner. What counts is that there is one.
  expect(box?.style.top).toBe('0px');
});
