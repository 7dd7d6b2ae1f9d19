import { CdkDrag, CdkDropList } from '@angular/cdk/drag-drop';
import {
  DestroyRef,
  Directive,
  Injectable,
  OnInit,
  Signal,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';

import { Todo, TodoTask } from '@common/protocol/todo-records';

/** The drop lists of the panel, between which to-dos and tasks can be dragged. */
@Injectable()
export class DropZones {
  readonly todos: CdkDropList<readonly Todo[]>[] = [];
  readonly tasks: CdkDropList<readonly TodoTask[]>[] = [];
  /** What is being dragged now. */
  readonly dragged = signal<CdkDrag | undefined>(undefined);

  /**
   * Makes a list stand still during a drag: the toolkit counts places from the start, and nobody can aim at a list that
   * moves. The list moves on before the drop is reported, so the drop is read from the data of the drop lists.
   */
  readonly still = <T>(source: () => T): Signal<T> =>
    linkedSignal<{ readonly now: T; readonly isStill: boolean }, T>({
      source: () => ({ now: source(), isStill: this.dragged() !== undefined }),
      computation: ({ now, isStill }, before) => (isStill && before ? before.value : now),
    });
}

/** Lets the lists stand still while its element is dragged. */
@Directive({ selector: '[cdkDrag]' })
export class DraggedDirective {
  constructor() {
    const drag = inject(CdkDrag, { self: true });
    const { dragged } = inject(DropZones);
    const end = () => dragged.update((now) => (now === drag ? undefined : now));
    drag.started.subscribe(() => dragged.set(drag));
    drag.ended.subscribe(end);
    inject(DestroyRef).onDestroy(end);
  }
}

/**
 * Connects a drop list with all others of its kind. They share one array, which the toolkit reads when a drag
 * begins; an array for each list would grow with the square of their number.
 */
@Directive({ selector: '[halvioDropZone]' })
export class DropZoneDirective implements OnInit {
  readonly halvioDropZone = input.required<'todos' | 'tasks'>();

  private readonly zones = inject(DropZones);
  private readonly list = inject(CdkDropList, { self: true });
  private readonly owner = inject(DestroyRef);

  ngOnInit(): void {
    const zones: CdkDropList[] = this.zones[this.halvioDropZone()];
    zones.push(this.list);
    this.list.connectedTo = zones;
    this.owner.onDestroy(() => zones.splice(zones.indexOf(this.list), 1));
  }
}
