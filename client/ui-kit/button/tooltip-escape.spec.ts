import { OverlayKeyboardDispatcher, createOverlayRef } from '@angular/cdk/overlay';
import { ComponentPortal } from '@angular/cdk/portal';
import { Component, Injector, viewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatTooltip } from '@angular/material/tooltip';

import { TooltipEscape } from './tooltip-escape';

@Component({ imports: [MatTooltip], template: `<button matTooltip="Saves a copy">Save</button>` })
class PanelComponent {
  readonly tooltip = viewChild.required(MatTooltip);
}

it('Escape closes what lies below a tooltip together with it', async () => {
  TestBed.configureTestingModule({
    providers: [{ provide: OverlayKeyboardDispatcher, useClass: TooltipEscape }],
  });
  const panel = createOverlayRef(TestBed.inject(Injector));
  const { instance } = panel.attach(new ComponentPortal(PanelComponent));
  const heard: string[] = [];
  panel.keydownEvents().subscribe(({ key }) => heard.push(key));
  TestBed.tick();
  instance.tooltip().show(0);
  await vi.waitFor(() => expect(instance.tooltip()._isTooltipVisible()).toBe(true));

  const init = { key: 'Escape', keyCode: 27, bubbles: true };
  document.body.dispatchEvent(new KeyboardEvent('keydown', init));
  expect(heard).toEqual(['Escape']);
  await vi.waitFor(() => expect(instance.tooltip()._isTooltipVisible()).toBe(false));
  panel.dispose();
});
