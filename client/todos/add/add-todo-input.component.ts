import {
  ApplicationRef,
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChildren,
} from '@angular/core';
import { FormsModule } from '@angular/forms';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { EventUtils } from '@client/core/utils/event-utils';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { TodoType } from '@common/protocol/todo-records';

import { TodosFacade } from '../state/todos.facade';
import { DraftService } from './draft.service';
import { LastGroup } from './last-group';
import { NextLineComponent } from './next-line.component';
import { TaskLine, TaskLines } from './task-lines';

export interface SubmittedTodo {
  readonly taskTexts: readonly string[];
  readonly groupId: string | undefined;
}

/** The field in which a new to-do is written, one task in each line. */
@Component({
  selector: 'halvio-add-todo-input',
  imports: [CollapseComponent, FormsModule, NextLineComponent, SelectComponent],
  templateUrl: './add-todo-input.component.html',
  styleUrl: './add-todo-input.component.scss',
  host: {
    // Its lines are one text.
    'data-text': '',
    '[class.focused]': 'hasFocus()',
    '(focusin)': 'hasFocus.set(true)',
    '(focusout)': 'followFocus()',
  },
})
export class AddTodoInputComponent {
  /** Whether a dialog shows the field. Then that creates the to-do, and keeps the lines until that has worked. */
  readonly embedded = input(false);
  readonly autofocus = input(false);
  readonly showGroupSelector = input(true);
  readonly groupId = input<string>();
  readonly submitted = output<SubmittedTodo>();

  private readonly todos = inject(TodosFacade);
  private readonly auth = inject(AuthFacade);
  private readonly drafts = inject(DraftService);
  private readonly app = inject(ApplicationRef);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly fields = viewChildren<ElementRef<HTMLTextAreaElement>>('field');

  private readonly ownLines = new TaskLines();
  /** The lines. Those in the panel's own field outlast it. */
  protected readonly lines = computed(() =>
    this.embedded() || this.groupId() !== undefined ? this.ownLines : this.drafts.tasksDraft(),
  );
  readonly hasFocus = signal(false);
  protected readonly showGuidance = computed(() => this.hasFocus() || this.lines().hasText());
  private lastFocusedTaskIndex = 0;

  protected readonly groups = this.todos.pendingGroups;
  protected readonly lastGroup = new LastGroup();

  constructor() {
    effect(() => {
      if (this.autofocus()) {
        untracked(() => this.focusLine(0));
      }
    });
    effect((onCleanup) => {
      const groupId = this.groupId();
      if (groupId && this.hasFocus()) {
        onCleanup(untracked(() => this.todos.hold(groupId)));
      }
    });
    // Once the group is gone, or has no field of its own any more, the panel's own field has what was begun here.
    inject(DestroyRef).onDestroy(() => {
      const groups = this.todos.pendingGroups();
      const hasField = this.todos.groupsShown() && groups.some(({ id }) => id === this.groupId());
      if (groups.length && !hasField && !this.embedded()) {
        this.drafts.tasksDraft().putBack(this.ownLines.take());
      }
    });
  }

  protected write({ key }: TaskLine, index: number, field: HTMLTextAreaElement): void {
    const added = this.lines().write(key, field.value);
    if (field.value.includes('\n')) {
      field.value = this.lines().texts()[index] ?? '';
      this.focusLine(index + added);
    }
  }

  protected onKeydown(event: KeyboardEvent, index: number): void {
    const field = event.target as HTMLTextAreaElement;
    const lines = this.lines();
    if (EventUtils.isComposing(event)) {
      return;
    }
    if (event.key === 'Enter') {
      event.preventDefault();
      if (!event.shiftKey) {
        this.submit();
      } else if (field.selectionStart === field.value.length) {
        lines.insert(index + 1);
        this.focusLine(index + 1);
        // Draws the new line at once, since the next letter is already meant for it.
        this.app.tick();
      }
    } else if (event.key === 'Backspace' && !field.value && lines.all().length > 1) {
      event.preventDefault();
      lines.remove(index);
      this.focusLine(Math.max(index - 1, 0));
      this.app.tick();
    }
  }

  protected addTaskAtEnd(): void {
    const texts = this.lines().texts();
    const isLastBlank = !texts.at(-1)?.trim();
    if (!isLastBlank) {
      this.lines().insert(texts.length);
    }
    this.focusLine(isLastBlank ? texts.length - 1 : texts.length);
  }

  protected onGroupChange(id: string): void {
    this.lastGroup.choose(id);
    this.focusLine(Math.min(this.lastFocusedTaskIndex, this.lines().all().length - 1));
  }

  protected rememberLine(index: number): void {
    this.lastFocusedTaskIndex = index;
  }

  submit(): void {
    const taskTexts = this.lines()
      .texts()
      .map((text) => text.trim())
      .filter(Boolean);
    const groupId = this.groupId() ?? this.lastGroup.id();
    if (taskTexts.length) {
      this.submitted.emit({ taskTexts, groupId });
      if (!this.embedded()) {
        void this.create(taskTexts, groupId);
      }
    }
  }

  private async create(taskTexts: readonly string[], groupId: string | undefined): Promise<void> {
    const orgId = this.auth.currentOrgId();
    if (!orgId) {
      return;
    }
    // Kept here, since somebody else may be signed in when the answer comes.
    const lines = this.lines();
    const taken = lines.take();
    this.focusLine(0);
    this.app.tick();
    const id = await this.todos.createTodo(
      {
        type: TodoType.Plain,
        orgId,
        position: { anchor: 'First' },
        tasks: taskTexts.map((text) => ({ text })),
      },
      groupId,
    );
    if (!id) {
      lines.putBack(taken);
    }
  }

  private focusLine(index: number): void {
    afterNextRender(() => this.fields()[index]?.nativeElement.focus(), { injector: this.injector });
  }

  protected followFocus(): void {
    // Waits until the next element has the focus. The list of groups lies outside, over the dialog.
    setTimeout(() => this.hasFocus.set(this.embedded() || this.host.contains(document.activeElement)));
  }
}
