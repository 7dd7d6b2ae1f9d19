import { FocusableElement, Menu, PointerFocusTracker, Toggler } from '@angular/cdk/menu';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { MenuAimService } from './menu-aim.service';

function menuAt(left: number, right: number): Menu {
  const nativeElement = document.createElement('div');
  nativeElement.getBoundingClientRect = () => new DOMRect(left, 100, right - left, 200);
  return { nativeElement, orientation: 'vertical' } as Partial<Menu> as Menu;
}

describe('MenuAimService', () => {
  const setUp = () => {
    TestBed.configureTestingModule({ providers: [MenuAimService] });
    const aim = TestBed.inject(MenuAimService);
    const exited = new Subject<FocusableElement & Toggler>();
    const submenu = menuAt(200, 400);
    aim.initialize(menuAt(0, 180), { exited } as unknown as PointerFocusTracker<FocusableElement & Toggler>);
    const moveTo = (clientX: number, clientY: number) =>
      document.dispatchEvent(new MouseEvent('mousemove', { clientX, clientY }));
    moveTo(60, 110);
    exited.next({ getMenu: () => submenu } as FocusableElement & Toggler);
    return { aim, moveTo };
  };

  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  it('holds a switch back while the pointer travels to the submenu, and makes it where it rests', () => {
    const { aim, moveTo } = setUp();
    const first = vi.fn();
    const second = vi.fn();
    moveTo(120, 120);
    aim.toggle(first);
    vi.advanceTimersByTime(300);
    aim.toggle(second);
    vi.advanceTimersByTime(499);
    expect(second).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(second).toHaveBeenCalledOnce();
    expect(first).not.toHaveBeenCalled();
  });

  it('drops the switch when the pointer has reached the submenu', () => {
    const { aim, moveTo } = setUp();
    const toggle = vi.fn();
    moveTo(120, 120);
    aim.toggle(toggle);
    moveTo(250, 150);
    vi.runAllTimers();
    expect(toggle).not.toHaveBeenCalled();
  });

  it('switches at once when the pointer goes elsewhere', () => {
    const { aim, moveTo } = setUp();
    const toggle = vi.fn();
    moveTo(60, 290);
    aim.toggle(toggle);
    expect(toggle).toHaveBeenCalledOnce();
  });
});
