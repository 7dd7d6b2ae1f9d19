import { inputBinding, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { LoggerService } from '@client/core/logging/logger.service';
import { ReducedMotionFacade } from '@client/core/motion/reduced-motion.facade';

import { RiveAnimations } from './rive-animations';
import { RiveComponent } from './rive.component';

const { states, ...names } = RiveAnimations.checkMark;

function start(fileName: string) {
  const state = signal<number>(states.Unchecked);
  const isCalm = signal(false);
  const error = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: LoggerService, useValue: { error } },
      { provide: ReducedMotionFacade, useValue: { isActive: isCalm } },
    ],
  });
  const fixture = TestBed.createComponent(RiveComponent, {
    bindings: [
      ...Object.entries({ ...names, fileName }).map(([name, value]) => inputBinding(name, () => value)),
      inputBinding('state', state),
    ],
  });
  return { fixture, state, isCalm, error, host: fixture.nativeElement as HTMLElement };
}

it('follows its state in the same drawing, and stands still where people want calm', async () => {
  const { fixture, state, isCalm, host } = start(names.fileName);
  await vi.waitFor(() => expect(host.querySelector('svg')).not.toBeNull());
  const drawing = host.firstElementChild;
  const look = async () => {
    await fixture.whenStable();
    return ['active', 'moving'].filter((name) => drawing?.classList.contains(name));
  };
  expect(await look()).toEqual([]);
  state.set(states.Checked);
  expect(await look()).toEqual(['active', 'moving']);
  isCalm.set(true);
  expect(await look()).toEqual(['active']);
  expect(host.firstElementChild).toBe(drawing);
});

it('tries three times for a drawing that cannot be loaded, then leaves its place empty', async () => {
  vi.useFakeTimers();
  const { fixture, error, host } = start('gone');
  fixture.detectChanges();
  const attempts = [];
  for (const wait of [0, 499, 1, 500, 5000]) {
    await vi.advanceTimersByTimeAsync(wait);
    attempts.push(error.mock.calls.length);
  }
  vi.useRealTimers();
  expect(attempts).toEqual([1, 1, 2, 3, 3]);
  expect(error).toHaveBeenLastCalledWith(
    'Rive animation load error',
    expect.objectContaining({ fileName: 'gone', attempt: 3 }),
  );
  expect([host.childElementCount, host.style.width, host.style.height]).toEqual([0, '32px', '32px']);
});
