import { Service, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { patchState } from '@ngrx/signals';

import { ServiceBus } from '../bus/service-bus';
import { BrowserWindowService } from '../window/browser-window.service';
import { BaseFacade } from './base-facade';
import { EntityStateHelper } from './entity-state-helper';

interface Note {
  readonly id: string;
  readonly text: string;
}

@Service({ autoProvided: false })
class NotesFacade extends BaseFacade<{ notes: ReturnType<typeof emptyNotes>; filter: string }> {
  readonly calls: string[] = [];
  readonly state = this.initState({ notes: emptyNotes(), filter: '' });

  override initData(): void {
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
  return EntityStateHelper.createInitialState<Note>();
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

  it('follows the page offline and back', () => {
    isOnline.set(false);
    TestBed.tick();
    isOnline.set(true);
    TestBed.tick();
    bus.publish('BackOnline');
    expect(facade.calls).toEqual(['offline', 'online']);
  });

  it('starts over at a reset', () => {
    patchState(facade.state, { filter: 'mine' });
    EntityStateHelper.setEntitySync({ id: '1', text: 'a' }, facade.state, 'notes');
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

  it('writes nothing of the former org into a collection, and still finishes the call', async () => {
    const toasts = { showError: vi.fn(), showSuccess: vi.fn() };
    EntityStateHelper.registerNotificationService(toasts);
    const created = Promise.withResolvers<string>();
    const loaded = Promise.withResolvers<Note[]>();
    const adding = EntityStateHelper.addEntity(created.promise, { id: '', text: 'a' }, facade.state, 'notes');
    const loading = EntityStateHelper.loadEntities(loaded.promise, facade.state, 'notes', {
      errorMessage: 'No notes',
    });
    bus.publish('ResetData');
    created.resolve('7');
    loaded.reject(new Error('signed out'));

    await expect(adding).resolves.toBe('7');
    await expect(loading).rejects.toThrow('signed out');
    expect(facade.state.notes()).toEqual(emptyNotes());
    expect(toasts.showError).not.toHaveBeenCalled();
  });
});
