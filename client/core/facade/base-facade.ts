import { effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { SignalState, patchState, signalState } from '@ngrx/signals';
import { Observable, Subject } from 'rxjs';

import '../bus/core-bus-events';
import { BusEventName, BusEvents, ServiceBus } from '../bus/service-bus';
import { BrowserWindowService } from '../window/browser-window.service';
import { registerGeneration } from './entity-state-helper';
import { Generation } from './generation';
import { Loader, Reading } from './loader';

/** `{type, payload}` for each name of a store's event record. */
export type FacadeEvent<Events> = {
  [Type in keyof Events]: { readonly type: Type; readonly payload: Events[Type] };
}[keyof Events];

/**
 * Base of every feature store: it reloads, resets and catches up when the page's bus says so.
 *
 *     interface TodoEvents { TodoAdded: Todo }
 *
 *     @Service()
 *     export class TodosFacade extends BaseFacade<TodosState, TodoEvents> {
 *       readonly state = this.initState({ todos: newCollection<Todo>() });
 *     }
 */
export abstract class BaseFacade<State extends object, Events extends object = Record<never, never>> {
  protected readonly serviceBus = inject(ServiceBus);
  readonly generation = new Generation();

  abstract readonly state: SignalState<State>;

  private readonly eventStream = new Subject<FacadeEvent<Events>>();
  readonly events: Observable<FacadeEvent<Events>> = this.eventStream.asObservable();

  private initialState: State | undefined;

  constructor() {
    const browserWindow = inject(BrowserWindowService);
    effect(() => {
      if (!browserWindow.isOnline()) {
        untracked(() => this.handleOffline());
      }
    });
    this.on('BackOnline', () => {
      this.generation.onReload();
      this.handleOnline();
    });
    this.on('RefreshData', () => this.initData());
    this.on('ResetData', () => this.reset());
  }

  /** Loads all data. Stores whose data loads where it is shown have nothing to do. */
  initData(): void {
    // Loaders read when somebody asks.
  }
  /** Called when the client goes offline, and when the store is reset. */
  handleOffline(): void {
    // Loaded data stays usable, so there is nothing to do.
  }
  /** Called when the client is online again. Override it to catch up with data that no loader reads. */
  handleOnline(): void {
    // Loaders catch up by themselves.
  }

  reset(): void {
    this.generation.onReset();
    if (this.initialState) {
      patchState(this.state, this.initialState);
    }
    this.handleOffline();
  }

  raiseEvent<Type extends keyof Events>(type: Type, payload: Events[Type]): void {
    this.eventStream.next({ type, payload });
  }

  protected initState(initial: State): SignalState<State> {
    this.initialState = initial;
    const state = signalState(initial);
    registerGeneration(state, this.generation);
    return state;
  }

  /** Creates a loader for data of this store. Use it in a field. */
  protected loader<Key extends string, Answer>(reading: Reading<Key, Answer>): Loader<Key, Answer> {
    return new Loader(reading, this.generation);
  }

  /** Listens to the page's bus until the store is destroyed. Use it in a constructor. */
  protected on<Name extends BusEventName>(name: Name, handle: (payload: BusEvents[Name]) => void): void {
    this.serviceBus.on(name).pipe(takeUntilDestroyed()).subscribe(handle);
  }
}
