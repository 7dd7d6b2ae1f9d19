import { Service, computed, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { patchState } from '@ngrx/signals';
import { debounceTime, filter } from 'rxjs';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { TodayClock } from '@client/core/dates/today-clock';
import { BaseFacade } from '@client/core/facade/base-facade';
import { FirstScreen } from '@client/core/first-screen/first-screen';
import { loadEarly } from '@client/core/first-screen/load-early';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { ServerEvents } from '@client/core/socket/server-events';
import { importAgain } from '@client/core/utils/async/import-again';
import { onDemand } from '@client/core/utils/async/on-demand';
import { TodoDueCounts, TodoReminder } from '@common/protocol/todo-records';

import { TodosApi } from '../api/todos-api';

/** The pause before tasks are counted again, since many changes may come in a row. */
const PAUSE_MS = 400;

/** The events after which another number of tasks may be due. */
const CHANGES = [
  'TodoTaskDueSoon',
  'TodoTaskDue',
  'TodoCreated',
  'TodoUpdated',
  'TodoDeleted',
  'TodoGroupCompleted',
  'TodoGroupDeleted',
  'TodoTaskCreated',
  'TodoTaskUpdated',
  'TodoTaskDeleted',
  'TodoTaskCompleted',
  'TodoTaskUncompleted',
] as const;

const loadNotifications = () =>
  importAgain(() => import('./due-notifications')).then((module) => module.DueNotifications);

/** The number of tasks that are due, for the badge, and the reminders. The to-dos themselves load with their panel. */
@Service()
export class TodoDueFacade extends BaseFacade<{ readonly dueCounts: TodoDueCounts | null }> {
  private readonly api = inject(TodosApi);
  private readonly clock = inject(TodayClock);
  private readonly hasTodos = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableTodos);
  private readonly isAuthenticated = inject(AuthFacade).isAuthenticated;
  private readonly isOn = computed(() => this.hasTodos() && this.isAuthenticated());

  private readonly notifications = onDemand(loadNotifications);

  override readonly state = this.initState({ dueCounts: null });

  readonly dueBadgeCount = computed(() => {
    const { pastDue = 0, dueSoon = 0 } = this.state.dueCounts() ?? {};
    return pastDue || dueSoon || undefined;
  });
  readonly dueBadgeColor = computed(() => (this.state.dueCounts()?.pastDue ? 'Critical' : 'Warning'));

  private readonly counts = this.loader({
    read: () => this.api.getTodoDueCounts(),
    write: (dueCounts) => patchState(this.state, { dueCounts }),
    held: () => this.state.dueCounts() ?? undefined,
    isShown: this.isOn,
  });
  readonly refreshDueCounts = this.counts.refresh;

  constructor() {
    super();
    loadEarly(loadNotifications);
    const firstScreen = inject(FirstScreen);
    effect(() => {
      if (this.isOn() && this.counts.status() === 'not asked') {
        untracked(() => void firstScreen.idle().then(() => this.counts.load()));
      }
    });
    this.on('FirstSocketConnected', () => {
      if (this.isOn() && this.state.dueCounts()) {
        this.clock.bumpDueness();
        void this.refreshDueCounts();
      }
    });
    const remind = (reminder: TodoReminder) => {
      if (this.isOn()) {
        this.clock.bumpDueness();
        void this.notifications.notify(reminder);
      }
    };
    const events = inject(ServerEvents);
    events.on({ TodoTaskDueSoon: remind, TodoTaskDue: remind });
    events
      .of(...CHANGES)
      .pipe(
        debounceTime(PAUSE_MS),
        filter(() => this.isOn()),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.refreshDueCounts());
  }

  override initData(): void {
    if (this.isOn()) {
      void this.refreshDueCounts();
    }
  }

  override handleOnline(): void {
    this.clock.bumpDueness();
  }
}
