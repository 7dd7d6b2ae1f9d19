import { TemplatePortal } from '@angular/cdk/portal';
import { Component, TemplateRef, ViewContainerRef, inject, signal, viewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { NavPortalOutletDirective } from './nav-portal-outlet.directive';
import { NavPortalService } from './nav-portal.service';

@Component({
  imports: [NavPortalOutletDirective],
  template: `
    <ng-template #history>history</ng-template>
    @if (hasOutlet()) {
      <header><ng-template halvioNavPortalOutlet="nav" /></header>
    }
  `,
})
class Page {
  readonly hasOutlet = signal(false);
  readonly history = viewChild.required<TemplateRef<unknown>>('history');
  readonly container = inject(ViewContainerRef);
}

it('shows a template wherever its place is, whichever comes first', () => {
  const fixture = TestBed.createComponent(Page);
  const { hasOutlet, history, container } = fixture.componentInstance;
  const portals = TestBed.inject(NavPortalService);
  const shown = () => {
    fixture.detectChanges();
    return fixture.nativeElement.textContent.trim();
  };
  shown();

  expect(portals.attachTemplate('nav', new TemplatePortal(history(), container))).toBe(false);
  hasOutlet.set(true);
  expect(shown()).toBe('history');

  hasOutlet.set(false);
  expect(shown()).toBe('');
  hasOutlet.set(true);
  expect(shown()).toBe('history');

  portals.detach('nav');
  expect(shown()).toBe('');
  expect(portals.attachTemplate('nav', new TemplatePortal(history(), container))).toBe(true);
  expect(shown()).toBe('history');
});
