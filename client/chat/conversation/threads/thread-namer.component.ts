import { Component, computed, effect, inject, input, linkedSignal, output } from '@angular/core';

import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { ChatMessage } from '@common/protocol/chat-records';

import { ViewState } from '../../screen-state/conversation/view-state';
import { MessageParts } from '../message/content/message-parts';
import { defaultThreadName } from './thread-name';

/** Names a thread that is being created. It proposes a name until the person writes one. */
@Component({
  selector: 'halvio-thread-namer',
  imports: [InputFieldDirective],
  template: `
    <input
      type="text"
      label="Give your thread a name"
      placeholder="Thread name"
      autocomplete="off"
      [value]="name()"
      (input)="name.set($any($event.target).value)"
    />
    @if (isTaken()) {
      <p class="input-error" role="alert">Thread names must be unique</p>
    }
  `,
  styles: `
    :host {
      display: block;
      align-self: stretch;
    }
  `,
})
export class ThreadNamerComponent {
  readonly parentMessage = input.required<ChatMessage>();
  readonly updateThreadName = output<string>();

  private readonly parts = inject(MessageParts);
  private readonly threads = inject(ViewState).currentChannelThreadSummaries;
  private readonly takenNames = computed(() => this.threads().map(({ name }) => name));
  private readonly parentId = computed(() => this.parentMessage().id);
  private readonly proposal = computed(() =>
    defaultThreadName(this.parts.textOf(this.parentMessage()), this.takenNames()),
  );

  protected readonly name = linkedSignal<{ parentId: string; proposal: string }, string>({
    source: () => ({ parentId: this.parentId(), proposal: this.proposal() }),
    computation: ({ parentId, proposal }, previous) => {
      const isTouched =
        previous && previous.source.parentId === parentId && previous.value !== previous.source.proposal;
      return isTouched ? previous.value : proposal;
    },
  });
  protected readonly isTaken = computed(() => this.takenNames().includes(this.name().trim()));

  constructor() {
    // Emits the proposal while the person has written none, since the service refuses threads without a name.
    effect(() => this.updateThreadName.emit(this.name().trim() || this.proposal()));
  }
}
