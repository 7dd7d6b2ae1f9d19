import { TestBed } from '@angular/core/testing';

import { DragPath } from './drag-path';

const drag = (type: string, from: Node, relatedTarget: EventTarget | null = null) =>
  from.dispatchEvent(new MouseEvent(type, { bubbles: true, relatedTarget }));

describe('DragPath', () => {
  afterEach(() => document.body.replaceChildren());

  it.each([
    ['as Safari tells it', false],
    ['as other browsers tell it', true],
  ])('a drag leaves a list with its last row, not with each one, %s', (_, isTold) => {
    document.body.innerHTML = '<ul><li></li><li></li></ul><p></p>';
    const [list, first, second, outside] = document.querySelectorAll('ul, li, p');
    const path = TestBed.inject(DragPath);
    const left: boolean[] = [];
    list?.addEventListener('dragleave', (event) => left.push(path.hasLeft(event as DragEvent)));
    const move = (from: Element | undefined, to: Element | undefined) => {
      if (to) {
        drag('dragenter', to, isTold ? from : null);
      }
      if (from) {
        drag('dragleave', from, isTold ? to : null);
      }
    };

    move(undefined, first);
    move(first, second);
    move(second, outside);
    move(outside, second);
    move(second, undefined);

    expect(left).toEqual([false, true, true]);
  });
});
