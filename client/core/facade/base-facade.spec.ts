import { Service, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { patchState } from '@ngrx/signals';

import { ServiceBus } from '../bus/service-bus';
import { BrowserWindowService } from '../window/browser-window.service';
import { BaseFacade } from './base-facade';
import { newCollection, withMerged } from './collection-state';

interface Note {
  readonly id: string;
  readonly text: string;
}

@Service({ autoProvided: false })
class NotesFacade extends BaseFacade<{ notes: ReturnType<typeof emptyNotes>; filter: string }> {
  readonly calls: string[] = [];
  readonly state = this.initState({ notes: emptyNotes(), filter: '' });

  initData(): void {
    this.calls.push('init');
  }
  override handleOffline(): void {
    this.calls.push('offline');
  }
  override handleOnline(): void {
    this.calls.push('online');
  }
}

function emptyNotes() {
  return newCollection<Note>();
}

describe('BaseFacade', () => {
  const isOnline = signal(true);
  let facade: NotesFacade;
  let bus: ServiceBus;

  beforeEach(() => {
    vi.useFakeTimers({ now: 1_000_000 });
    isOnline.set(true);
    TestBed.configureTestingModule({
      providers: [NotesFacade, { provide: BrowserWindowService, useValue: { isOnline } }],
    });
    facade = TestBed.inject(NotesFacade);
    bus = TestBed.inject(ServiceBus);
    TestBed.tick();
  });

  afterEach(() => vi.useRealTimers());

  it('catches up once in 2 s, and again at once after having been offline', () => {
    bus.publish('BackOnline');
    vi.advanceTimersByTime(1500);
    bus.publish('BackOnline');
    expect(facade.calls).toEqual(['online']);

    isOnline.set(false);
    TestBed.tick();
    isOnline.set(true);
    TestBed.tick();
    bus.publish('BackOnline');
    expect(facade.calls).toEqual(['online', 'offline', 'online']);
  });

  it('starts over at a reset', () => {
    patchState(facade.state, { filter: 'mine', notes: withMerged(emptyNotes(), [{ id: '1', text: 'a' }]) });
    bus.publish('ResetData');
    expect(facade.state()).toEqual({ notes: emptyNotes(), filter: '' });
    expect(facade.calls).toEqual(['offline']);
  });

  it('tells what a late answer may still write', () => {
    const read = facade.generation.ofRead();
    const command = facade.generation.ofCommand();
    bus.publish('BackOnline');
    expect([read(), command()]).toEqual([false, true]);
    bus.publish('ResetData');
    expect(command()).toBe(false);
  });
});
