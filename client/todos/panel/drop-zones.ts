import { CdkDropList } from '@angular/cdk/drag-drop';
import { DestroyRef, Directive, Injectable, OnInit, inject, input } from '@angular/core';

import { Todo, TodoTask } from '@client/core/records/todo-records';

/** What can be dragged from one group or card into another within the same list. */
@Injectable()
export class DropZones {
  readonly todos: CdkDropList<readonly Todo[]>[] = [];
  readonly tasks: CdkDropList<readonly TodoTask[]>[] = [];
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
