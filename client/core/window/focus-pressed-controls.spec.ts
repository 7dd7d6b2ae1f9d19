import { TestBed } from '@angular/core/testing';

import { focusPressedControls } from './focus-pressed-controls';

it('gives pressed buttons the tabindex without which Safari never focuses them', () => {
  document.body.innerHTML = '<button><b></b></button><button tabindex="-1"><b></b></button><p><b></b></p>';
  TestBed.runInInjectionContext(focusPressedControls);

  for (const pressed of document.querySelectorAll('b')) {
    pressed.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  }

  expect([...document.body.children].map((element) => element.getAttribute('tabindex'))).toEqual([
    '0',
    '-1',
    null,
  ]);
  document.body.replaceChildren();
});
